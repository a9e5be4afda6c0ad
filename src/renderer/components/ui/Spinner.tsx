import { LoaderCircle } from 'lucide-react';
import './Spinner.css';

/** Says that something runs, beside a word that says what. */
export function Spinner({ size = 14 }: { size?: number }) {
  return <LoaderCircle size={size} className="vr-spin" aria-hidden />;
}
