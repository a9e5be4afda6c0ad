import type { ReactNode } from 'react';
import { Pager, type PagerProps } from '../page/Pager.tsx';
import { Badge, type BadgeVariant } from '../ui/Badge.tsx';
import { Dialog, DialogContent, DialogTitle } from '../ui/Dialog.tsx';
import { useInDialog } from '../ui/in-dialog.ts';
import './ModalCard.css';
import { SplitBody } from './SplitBody.tsx';

export type ModalHeaderSpec = {
  /** What kind of thing the title names, and which one. */
  overline: string;
  title: string;
  badge?: { label: string; variant?: BadgeVariant; title?: string };
  pager?: Pick<PagerProps, 'current' | 'total' | 'onPrevious' | 'onNext' | 'previousLabel' | 'nextLabel'>;
};

export type ModalCardLayoutProps = {
  header: ModalHeaderSpec;
  /** Stays under the header while the body scrolls. */
  subheader?: ReactNode;
  /** A second part under the body; the user shares the height between them. */
  panel?: ReactNode;
  footer?: { hint: ReactNode };
  children: ReactNode;
};

export type ModalCardProps = ModalCardLayoutProps & {
  open: boolean;
  /** Told each wish to close; the caller decides. */
  onClose: () => void;
  width?: 'full' | 'wide' | 'narrow';
};

/** One item of a list in depth, with the way to the next one. */
export function ModalCard({ open, onClose, width = 'wide', ...layout }: ModalCardProps) {
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent className={`vr-modal-card vr-modal-card-${width}`}>
        <ModalCardLayout {...layout} />
      </DialogContent>
    </Dialog>
  );
}

/** The card's inside, which can also be drawn without a dialog. */
export function ModalCardLayout({ header, subheader, panel, footer, children }: ModalCardLayoutProps) {
  return (
    <div className="vr-modal-layout">
      <ModalHeader {...header} />
      {subheader && <div className="vr-modal-subheader">{subheader}</div>}
      <SplitBody panel={panel}>{children}</SplitBody>
      {footer && <footer className="vr-modal-footer">{footer.hint}</footer>}
    </div>
  );
}

function ModalHeader({ overline, title, badge, pager }: ModalHeaderSpec) {
  const Title = useInDialog() ? DialogTitle : 'h2';
  return (
    <header className="vr-modal-header">
      <Title className="vr-modal-title">
        <span className="vr-overline">{overline}</span>{' '}
        <span className="vr-cut" title={title}>
          {title}
        </span>
      </Title>
      {badge && (
        <Badge variant={badge.variant ?? 'outline'} title={badge.title}>
          {badge.label}
        </Badge>
      )}
      {pager && (
        <div className="vr-modal-pager">
          <Pager {...pager} />
        </div>
      )}
    </header>
  );
}
