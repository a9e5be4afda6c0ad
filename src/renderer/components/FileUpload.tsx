/*
 * Gets the path of one data file, from a drop or from the system's dialog, and hands both to the
 * same reading step. That step has the main process profile the file and ends either in a call of
 * `onFile` or in an error below the drop zone. While it runs, a flag turns further drops and
 * clicks away.
 */
import { Upload } from 'lucide-react';
import { type DragEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FileProfile } from '../../shared/file-profile.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { ipcErrorMessage } from '../lib/ipc-error-message.ts';
import './FileUpload.css';
import { Button } from './ui/Button.tsx';
import { Spinner } from './ui/Spinner.tsx';

export type FileUploadProps = {
  /** Told what the file holds, once it has been read. */
  onFile: (profile: FileProfile) => void;
  prompt?: string;
  /** Names the formats that are accepted. */
  formats?: string;
};

/** Takes a data file by drop or dialog and has the main process read it. */
export function FileUpload({ onFile, prompt, formats }: FileUploadProps) {
  const { t } = useTranslation();
  const [isReading, setIsReading] = useState(false);
  const [isOver, setIsOver] = useState(false);
  const [error, setError] = useState<string | null>(null);

  // Handles its own failures, so `drop` can call it without waiting for it.
  const read = async (filePath: string) => {
    setError(null);
    setIsReading(true);
    try {
      const profile = await vandrelBridge().fs.profileFile(filePath);
      // A file without columns counts as empty: the error is shown and `onFile` isn't called.
      if (profile.columns.length === 0) setError(t('ui.fileUpload.emptyFileError'));
      else onFile(profile);
    } catch (failure) {
      setError(failure instanceof Error ? ipcErrorMessage(failure) : t('ui.fileUpload.readFileError'));
    } finally {
      // Runs after success and failure alike; otherwise the zone would stay locked after the first
      // error.
      setIsReading(false);
    }
  };
  const choose = async () => {
    // The button is only `aria-disabled`, which still lets clicks through, so they are ignored
    // here.
    if (isReading) return;
    const filePath = await vandrelBridge().fs.pickFile();
    // Without a path nothing changes, and an earlier error stays in view.
    if (filePath) await read(filePath);
  };
  const drop = (event: DragEvent) => {
    // Keeps the window from opening the dropped file itself.
    event.preventDefault();
    setIsOver(false);
    // Of several files dropped together only the first is taken.
    const file = event.dataTransfer.files[0];
    if (isReading || !file) return;
    const filePath = vandrelBridge().fs.getPathForFile(file);
    if (filePath) read(filePath);
    else setError(t('ui.fileUpload.dropReadError'));
  };

  return (
    <div className="vr-file-upload">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: dropping is the pointer's way, the button everybody's */}
      <div
        className="vr-drop-zone"
        data-over={isOver || undefined}
        onDragOver={(event) => {
          // Without this the browser doesn't accept the zone as a target, and no drop event
          // follows.
          event.preventDefault();
          // No highlight during a read, because a drop would be ignored then.
          setIsOver(!isReading);
        }}
        onDragLeave={() => setIsOver(false)}
        onDrop={drop}
      >
        <span className="vr-drop-zone-icon">
          {isReading ? <Spinner size={20} /> : <Upload size={20} aria-hidden />}
        </span>
        <p className="vr-drop-zone-prompt" aria-live="polite">
          {isReading ? t('ui.fileUpload.reading') : (prompt ?? t('ui.fileUpload.dropPrompt'))}
        </p>
        <p className="vr-drop-zone-formats">{formats ?? t('ui.fileUpload.formats')}</p>
        <Button variant="outline" aria-disabled={isReading} onClick={choose}>
          {t('ui.fileUpload.chooseFile')}
        </Button>
      </div>
      {error && (
        <p role="alert" className="vr-file-upload-error">
          {error}
        </p>
      )}
    </div>
  );
}
