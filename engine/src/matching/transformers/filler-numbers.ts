const upwards = '01234567890';
const downwards = '09876543210';

/** What people type where a form wants a number and they have none: nothing, zeros, one digit again and again, 123456. */
export function isFiller(digits: string): boolean {
  if (/^0*$/.test(digits)) return true;
  return digits.length > 4 && (/^0*(\d)\1*$/.test(digits) || upwards.includes(digits) || downwards.includes(digits));
}
