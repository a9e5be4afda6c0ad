import type { Texts } from '../texts.ts';
import { distinct, NONE, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeEmail: TransformerType = {
  inputs: ['default'],
  outputs: ['mailbox', 'letters'],
  create(lists) {
    // An entry that ends with @ stands for that mailbox at every domain.
    const nobody = new Set(lists.entries('placeholders').filter((entry) => entry.includes('@')));
    const addressesOf = (texts: Texts) =>
      valuesOfCell(texts).flatMap((text) => {
        if (!text.includes('@')) return [];
        const address = /(?<![^\s<>:,"'])[^\s<>:,"']+@[^\s<>,"']+/.exec(text.toLowerCase())?.[0].replace(/\.$/, '');
        if (address === undefined || address.includes('/')) return []; // n/a@n/a.com
        const isSomebody = !nobody.has(address) && !nobody.has(address.replace(/@.*/, '@'));
        return isSomebody ? [address] : [];
      });
    return {
      readable(texts) {
        const addresses = addressesOf(texts);
        const email = addresses.length > 0 ? addresses.join('; ') : texts[0];
        return email === undefined ? {} : { email };
      },
      run(texts) {
        const addresses = distinct(addressesOf(texts));
        if (addresses.length === 0) return [NONE, NONE];
        return [distinct(addresses.map(mailboxOf)), distinct(addresses.flatMap(lettersOf))];
      },
    };
  },
};

/** Of anna.berger7@example.com, "annaberger": it often tells the surname that its owner had. */
const lettersOf = (address: string) => address.replace(/@.*/, '').replace(/[^\p{L}]+/gu, '') || [];

/** What follows a plus sign is the owner's own sorting; one provider also ignores dots and goes by two names. */
function mailboxOf(address: string): string {
  const at = address.lastIndexOf('@');
  const user = address.slice(0, at).replace(/(?<=.)\+.*/, '');
  const domain = address.slice(at + 1);
  const isDotless = domain === 'gmail.com' || domain === 'googlemail.com';
  return isDotless ? `${user.replaceAll('.', '')}@gmail.com` : `${user}@${domain}`;
}
