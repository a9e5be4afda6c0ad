/*
 * Takes the key of one tool, has it checked and stored through the bridge, and shows why it was
 * refused. The typed text, the running check and the error live here, while "configured" comes
 * from the parent, so a saved or removed key shows only once the parent passes a new value. During
 * a check the field and the buttons are disabled.
 */
import type { TFunction } from 'i18next';
import { type FormEvent, useEffect, useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ToolId } from '../../../shared/ipc-contracts/ai.ts';
import type { ToolKeyAnswer } from '../../../shared/tools-state.ts';
import { Button } from '../../components/ui/Button.tsx';
import { Input } from '../../components/ui/Input.tsx';
import { SettingText } from '../../components/ui/Switch.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { trackPreference } from './preference-changed.ts';

/**
 * Turns an answer into the text under the field, or null when the key was taken. Two codes have a
 * text for each tool, the other two share theirs.
 */
function toolKeyError(t: TFunction, id: ToolId, answer: ToolKeyAnswer): string | null {
  if (answer.ok) return null;
  // There is no default, so under strict null checks a new code does not compile until it has a
  // text here.
  switch (answer.code) {
    case 'invalid-key':
      return t(`preferences.tools.${id}.invalidKey`);
    case 'unreachable':
      return t(`preferences.tools.${id}.unreachable`);
    case 'no-encryption':
      return t('preferences.tools.errors.noEncryption');
    case 'failed':
      return t('preferences.tools.errors.failed', { detail: answer.detail });
  }
}

export type ToolKeyRowProps = {
  id: ToolId;
  configured: boolean;
  /** No key can be stored; one that is there can still be removed. */
  disabled: boolean;
};

/** One tool's key: typed here, kept by the main process, and never shown again. */
export function ToolKeyRow({ id, configured, disabled }: ToolKeyRowProps) {
  const { t } = useTranslation();
  const errorId = useId();
  const [typed, setTyped] = useState('');
  const [isChecking, setIsChecking] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Looks up a text of this tool: "label" becomes preferences.tools, then the id, then label.
  const text = (key: string) => t(`preferences.tools.${id}.${key}`);
  // Pasted spaces and line ends are cut off, and a field with only spaces counts as empty.
  const key = typed.trim();

  // The field was closed while its key was checked, and has lost the keyboard with that.
  const field = useRef<HTMLInputElement>(null);
  const message = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    // The focus is on the body only if nothing else has taken it, so a user who has moved on
    // meanwhile is not pulled back.
    if (error && document.activeElement === document.body) field.current?.focus();
    message.current?.scrollIntoView({ block: 'nearest' }); // the card stands at the lower end of the page
  }, [error]);

  const save = async (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (key === '' || isChecking) return;
    setIsChecking(true);
    // Clearing the old error first lets the effect run again when the same message comes back,
    // since its dependency goes through null.
    setError(null);
    try {
      // A refused key comes back as an answer; a call that itself fails throws. Both end as text
      // in the same error.
      const answer = await vandrelBridge().tools.setApiKey(id, key);
      setError(toolKeyError(t, id, answer));
      if (answer.ok) {
        // Only a stored key empties the field. After a refusal the text stays, to be corrected.
        setTyped('');
        trackPreference('tool-key', 'set');
      }
    } catch (failure) {
      setError(t('preferences.tools.errors.failed', { detail: ipcErrorMessage(failure) }));
    } finally {
      // React batches this with the error set just before, so the field is enabled again when the
      // effect wants to focus it.
      setIsChecking(false);
    }
  };

  // If clearing fails, the removal is not counted, and the click handler swallows the error.
  const remove = async () => {
    setError(null);
    await vandrelBridge().tools.clearApiKey(id);
    trackPreference('tool-key', 'removed');
  };

  return (
    <div>
      <div className="vr-tool">
        <SettingText label={text('label')} description={text('body')} />
        <span className="vr-setting-state" data-tone={configured ? 'good' : undefined}>
          {text(configured ? 'configured' : 'notConfigured')}
        </span>
      </div>
      <form className="vr-tool-key" onSubmit={save}>
        <Input
          ref={field}
          type="password"
          aria-label={text('keyLabel')}
          placeholder={text(configured ? 'keyStoredPlaceholder' : 'keyPlaceholder')}
          autoComplete="off"
          spellCheck={false}
          value={typed}
          disabled={disabled || isChecking}
          aria-invalid={error !== null || undefined}
          aria-describedby={error ? errorId : undefined}
          onChange={(event) => setTyped(event.target.value)}
        />
        <Button type="submit" size="sm" disabled={disabled || isChecking || key === ''}>
          {text(isChecking ? 'checking' : 'save')}
        </Button>
        {configured && (
          <Button variant="outline" size="sm" disabled={isChecking} onClick={() => remove().catch(() => {})}>
            {text('remove')}
          </Button>
        )}
      </form>
      {error && !disabled && (
        <p ref={message} id={errorId} role="alert" className="vr-setting-trouble">
          {error}
        </p>
      )}
    </div>
  );
}
