/*
 * Builds a menu entry and the dialog it opens, in which the user confirms that an entity, alone or
 * with a second one, goes under review. The caller has to render both parts, since the entry only
 * sets the state that the dialog shows. Confirming creates the case, requests it from the review
 * controller, closes the dialog and then opens the review tab. A failure keeps the dialog open
 * with its message, so the user can try again.
 */
import { ShieldQuestionMark } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { MenuEntry } from '../../components/menu/Menu.tsx';
import { Button } from '../../components/ui/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/Dialog.tsx';
import { Notice } from '../../components/ui/Notice.tsx';
import { Spinner } from '../../components/ui/Spinner.tsx';
import { engineErrorMessage } from '../../lib/ipc-error-message.ts';
import { requestReviewCase } from '../../review/decisions/controller.ts';
import { createReviewCase } from '../../review/queue.ts';
import { useReviewEngine } from '../../review/use-review-engine.ts';
import { useOpenAndShow } from '../workspace/use-open-and-show.ts';

/**
 * Lets the user put an entity, or two that may belong together, under review: a menu entry, and the dialog that it opens.
 * `texts` is where the wording of both begins. There is no entry where that can't be reviewed.
 */
export function useOpenReview({
  texts,
  entityId,
  otherEntityId,
}: {
  /**
   * Covers the entry, the title and the body. The error text and both buttons use the
   * `exploration.entityMenu` wording in either case.
   */
  texts: 'exploration.entityMenu' | 'exploration.compare.headerMenu';
  entityId: string | undefined;
  otherEntityId?: string | undefined;
}): { entry: MenuEntry | undefined; dialog: ReactNode } {
  const { t } = useTranslation();
  const engine = useReviewEngine();
  const openAndShow = useOpenAndShow();
  const [isOpen, setIsOpen] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  // Stands below all hooks, because React needs the same hooks in each render. Without an engine
  // or an entity the dialog disappears too, even if it was open.
  if (!engine || !entityId) return { entry: undefined, dialog: null };

  // Serves the cancel button and each close that the dialog itself asks for. While the case is
  // being created it does nothing, so the outcome still has a dialog to appear in.
  const close = () => {
    if (!isBusy) setIsOpen(false);
  };
  const confirm = async () => {
    setIsBusy(true);
    // Takes away the message of an earlier attempt while the new one runs.
    setFailure(null);
    try {
      // Nothing below runs if this throws: no case is requested, the dialog stays open and no tab
      // is opened.
      const { caseId } = await createReviewCase({ engine, entityId, otherEntityId });
      requestReviewCase({ caseId });
      setIsOpen(false);
      openAndShow(({ openReviewTab }) => openReviewTab());
    } catch (error) {
      setFailure(engineErrorMessage(error));
    } finally {
      // Runs after success and failure alike; otherwise the buttons would stay disabled and the
      // dialog could not be closed.
      setIsBusy(false);
    }
  };
  return {
    entry: {
      label: t(`${texts}.review.label`),
      hint: t(`${texts}.review.hint`),
      icon: ShieldQuestionMark,
      // The failure outlives a closed dialog, so it is cleared here before the dialog opens
      // afresh.
      onSelect() {
        setFailure(null);
        setIsOpen(true);
      },
    },
    dialog: (
      <Dialog open={isOpen} onOpenChange={close}>
        <DialogContent isBusy={isBusy}>
          <DialogHeader>
            <DialogTitle>{t(`${texts}.dialog.title`)}</DialogTitle>
            <DialogDescription>{t(`${texts}.dialog.body`)}</DialogDescription>
          </DialogHeader>
          {failure !== null && (
            <DialogBody>
              <Notice>{t('exploration.entityMenu.dialog.error', { message: failure })}</Notice>
            </DialogBody>
          )}
          <DialogFooter>
            <Button variant="outline" disabled={isBusy} onClick={close}>
              {t('exploration.entityMenu.dialog.cancel')}
            </Button>
            <Button disabled={isBusy} onClick={confirm}>
              {isBusy && <Spinner size={16} />}
              {t('exploration.entityMenu.dialog.confirm')}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    ),
  };
}
