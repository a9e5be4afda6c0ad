/** An e-mail address that could belong to an account: its domain has a full stop. */
export const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
