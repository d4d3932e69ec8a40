/** The cloud takes no larger records, with some room for what it adds itself. */
export const MAX_RECORD_BYTES = 900 * 1_024;

/** About what the cloud counts. */
export const measureRecordBytes = (record: object): number => new TextEncoder().encode(JSON.stringify(record)).length;
