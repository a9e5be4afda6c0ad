// All that tables do with their columns and filters, for whoever needs more than one of these modules.
export * from './column-profile/bucket-pick.ts';
export { isBlank } from './column-profile/cell-values.ts';
export * from './column-profile/column-kind.ts';
export * from './column-profile/column-profile.ts';
export { type DateGranularity, readableDatePrefix } from './column-profile/date-buckets.ts';
export * from './column-profile/filter-chip.ts';
export * from './column-profile/filter-expression.ts';
export * from './column-profile/histogram.ts';
export { rangeValue, span } from './column-profile/number-range.ts';
export * from './column-profile/table-index.ts';
