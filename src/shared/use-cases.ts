export const USE_CASE_IDS = ['person', 'company'] as const;
export type UseCaseId = (typeof USE_CASE_IDS)[number];
