// Every component of the kit in its states, to look at and for the tests to use: `npx vite test/kit`, then
// `gallery.html`, with `?dark` for the dark theme and `?de` for German.
import i18next from 'i18next';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { initReactI18next } from 'react-i18next';
import '../../src/renderer/styles/base.css';
import de from '../../src/shared/i18n/de.json' with { type: 'json' };
import en from '../../src/shared/i18n/en.json' with { type: 'json' };
import { Controls } from './Controls.tsx';
import './gallery.css';

const options = new URLSearchParams(location.search);
const resources = { en: { translation: en }, de: { translation: de } };
i18next.use(initReactI18next).init({ lng: options.has('de') ? 'de' : 'en', resources });
document.documentElement.classList.toggle('dark', options.has('dark'));

function Gallery() {
  const [log, setLog] = useState<string[]>([]);
  return (
    <main className="gallery">
      <Controls log={(event) => setLog((events) => [...events, event])} />
      <output className="vr-mono">{log.join(', ')}</output>
    </main>
  );
}

createRoot(document.getElementById('root')!).render(<Gallery />);
