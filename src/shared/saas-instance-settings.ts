/** One option of a cloud instance's deployment, with its texts in the language asked for. */
export type FeatureFlag = { key: string; label: string; description: string; editable: boolean } & (
  | { type: 'bool'; value: boolean; defaultValue: boolean }
  | { type: 'enum'; value: string; defaultValue: string; options: string[] }
  | { type: 'int'; value: number; defaultValue: number; min: number | null; max: number | null }
  | { type: 'string'; value: string; defaultValue: string; pattern: string }
);

export interface InstanceSettings {
  awsAccount: string | null;
  awsRegion: string | null;
  /** Where the instance may be deployed; that of a user has no choice. */
  awsAccountOptions: { account: string; regions: string[] }[] | null;
  featureFlags: FeatureFlag[];
}
