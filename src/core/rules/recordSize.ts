/** The cloud takes no larger records, with some room for what it adds itself. */
export const MAX_RECORD_BYTES = 900 * 1_024;

/** About what the cloud counts. */
export const measureRecordBytes = (record: object): number => getUtf8ByteLength(JSON.stringify(record));

export const getUtf8ByteLength = (text: string): number => new TextEncoder().encode(text).length;
