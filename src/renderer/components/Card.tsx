import type { ReactNode, Ref } from 'react';
import { classNames } from '../lib/class-names.ts';
import './Card.css';
import { InCardProvider } from './in-card.ts';
import { DefaultActionView, PagerActionView, SwitchActionView } from './page/ActionViews.tsx';
import type { DefaultAction, PagerAction, SwitchAction } from './page/header-action.ts';

export type CardAction = DefaultAction | SwitchAction | PagerAction;

export type CardProps = {
  title: string;
  description?: ReactNode;
  action?: CardAction;
  highlighted?: boolean;
  /** What leads to it from elsewhere. */
  id?: string;
  ref?: Ref<HTMLElement>;
  children: ReactNode;
};

export function Card({ title, description, action, highlighted, id, ref, children }: CardProps) {
  return (
    <section ref={ref} id={id} className="vr-card" data-highlighted={highlighted || undefined}>
      <CardTitleRow title={title} description={description} action={action} />
      <InCardProvider value={true}>{children}</InCardProvider>
    </section>
  );
}

export type CardTitleRowProps = {
  title: string;
  description?: ReactNode;
  action?: CardAction;
  /** What stands at the right beside or in place of an action. */
  controls?: ReactNode;
  className?: string;
};

export function CardTitleRow({ title, description, action, controls, className }: CardTitleRowProps) {
  return (
    <header className={classNames('vr-card-title-row', className)}>
      <div className="vr-card-title">
        <h2 className="vr-overline">{title}</h2>
        {description && <p>{description}</p>}
      </div>
      {action && <CardActionView action={action} />}
      {controls && <div className="vr-card-controls">{controls}</div>}
    </header>
  );
}

function CardActionView({ action }: { action: CardAction }) {
  switch (action.kind) {
    case 'default':
      return <DefaultActionView action={action} />;
    case 'switch':
      return <SwitchActionView action={action} />;
    case 'pager':
      return <PagerActionView action={action} />;
  }
}

/** A grey band across the whole card, where a grey box would be a box in a box. */
export function CardBand({
  last = false,
  className,
  children,
}: {
  /** It closes the card: its lower edge is the card's. */
  last?: boolean;
  className?: string;
  children: ReactNode;
}) {
  return (
    <div className={classNames('vr-card-band', className)} data-last={last || undefined}>
      {children}
    </div>
  );
}
