/*
 * A small square button that turns the golden record, with its config and sources, into JSON
 * indented by two spaces and hands it to `copy`. While `copied` is true, a check mark replaces the
 * icon and the title says so, but the accessible name stays the same.
 */
import { Check, Copy } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { type GoldenRecord, goldenRecordJson } from '../../../../shared/golden-record.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { Button } from '../../../components/ui/Button.tsx';
import { useCopied } from '../../../lib/use-copied.ts';

const COPIED_MS = 1400;

export function CopyGoldenJsonButton({
  golden,
  config,
  sources,
}: {
  golden: GoldenRecord;
  config: SchemaConfig;
  sources: readonly string[];
}) {
  const { t } = useTranslation();
  const { copied, copy } = useCopied(COPIED_MS);
  const label = t('exploration.diagrams.copyGoldenRecordJson');
  return (
    <Button
      variant="ghost"
      size="sm"
      className="vr-button-square"
      title={copied ? t('exploration.chartCard.copied') : label}
      aria-label={label}
      data-capture-hide
      onClick={() => void copy(JSON.stringify(goldenRecordJson(golden, config, sources), null, 2))}
    >
      {copied ? <Check aria-hidden /> : <Copy aria-hidden />}
    </Button>
  );
}
