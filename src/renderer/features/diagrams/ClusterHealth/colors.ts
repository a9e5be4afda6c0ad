/** Of a link that is the only way between its two sides. */
export const HEALTH_CRITICAL = '#e5302c';
/** Of a link that is one of only two ways, and of a record that holds its entity together. */
export const HEALTH_WEAK = '#d97706';
