import { useLocation } from '@tanstack/react-router';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Card } from '../../../components/Card.tsx';
import { scrollBehavior } from '../../../lib/motion.ts';
import { GoldenFieldsSection, type GoldenFieldsSectionProps } from './GoldenFieldsSection.tsx';
import { RolesSection, type RolesSectionProps } from './RolesSection.tsx';

/** The fragment of an address that leads to the card. */
const FIELD_MAPPING_ANCHOR = 'field-mapping';

/** What an external instance's fields mean to the program, and which of them stand for an entity. */
export function FieldMappingCard(props: RolesSectionProps & GoldenFieldsSectionProps) {
  const { t } = useTranslation();
  const card = useRef<HTMLElement>(null);
  const isAskedFor = useLocation({ select: ({ hash }) => hash === FIELD_MAPPING_ANCHOR });
  // Before it has its height, the page may end before the card is at the top.
  const isLoading = props.golden === null && props.goldenError === null;
  useEffect(() => {
    if (!isAskedFor || isLoading) return;
    const frame = requestAnimationFrame(() => {
      card.current?.scrollIntoView({ block: 'start', behavior: scrollBehavior() });
    });
    return () => cancelAnimationFrame(frame);
  }, [isAskedFor, isLoading]);

  return (
    <Card id={FIELD_MAPPING_ANCHOR} ref={card} title={t('profiles.externalForm.fieldsTitle')}>
      <RolesSection {...props} />
      <hr />
      <GoldenFieldsSection {...props} />
    </Card>
  );
}
