import './EntityLabel.css';

/** What follows a name in a label: e-mail address, registration number, telephone number or date. */
const DETAILS = /\s(?=\S+@\S|HR[AB] ?\d|\+?\d[\d ./-]{4,}\d)/;

/** Where there is no room for more. */
export function nameIn(label: string): string {
  const gap = label.search(DETAILS);
  return gap > 0 ? label.slice(0, gap) : label;
}

/** The label of an entity or a record, its name before the rest. It comes as one text, from engines and stored lists too. */
export function EntityLabel({ label }: { label: string }) {
  const name = nameIn(label);
  if (name === label) return label;
  return (
    <>
      {`${name} `}
      <small className="vr-label-details">{label.slice(name.length + 1)}</small>
    </>
  );
}
