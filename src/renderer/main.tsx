import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import './styles/base.css';
import { vandrelBridge } from './lib/bridge.ts';

const root = document.getElementById('root');
if (!root) throw new Error('#root element not found');
const theme = await vandrelBridge().theme.get();
createRoot(root).render(<StrictMode>Vandrel Amblet {theme}</StrictMode>);
