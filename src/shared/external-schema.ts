// All that is derived from an instance's introspection, for whoever needs more than one of these modules.
export * from './external-schema/external-schema.ts';
export * from './external-schema/field-labels.ts';
export * from './external-schema/field-roles.ts';
export * from './external-schema/golden.ts';
export * from './external-schema/introspected-type.ts';
export * from './external-schema/record-selection.ts';
export * from './external-schema/schema-config.ts';
