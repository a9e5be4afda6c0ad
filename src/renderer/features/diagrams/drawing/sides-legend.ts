import type { DiagramLegendEntry } from '../../../components/diagram-card/LegendMark.tsx';

/** Which colour stands for which of two compared entities. */
export function sidesLegend(nameA: string, nameB: string): DiagramLegendEntry[] {
  return [
    { label: `A · ${nameA}`, color: 'var(--vr-compare-a)' },
    { label: `B · ${nameB}`, color: 'var(--vr-compare-b)' },
  ];
}
