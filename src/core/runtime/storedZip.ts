import type { SlicedWork } from "./slices";

/** ZIP archives whose files lie in them as they are. */
export interface ZipEntry {
  /** The file's path, with "/" between folders. */
  name: string;
  /** A long one comes in parts, so that it is never in memory whole. */
  data: FileContent | PackedContent;
}

type FileContent = string | Uint8Array<ArrayBuffer> | Iterable<string>;

const LOCAL_HEADER = { signature: 0x04034b50, length: 30 };
const DIRECTORY_HEADER = { signature: 0x02014b50, length: 46 };
const END_RECORD = { signature: 0x06054b50, length: 22 };

const VERSION = 20;
/** 1 January 1980, the first day that the format knows. */
const FIRST_DAY = 33;

const MAX_ENTRIES = 0xfffe;
const MAX_BYTES = 0xfffffffe;

/** Fails for what the plain format can't hold: an archive that lost its end would pass for a whole one. */
export function* buildStoredZip(entries: readonly ZipEntry[], mimeType = "application/zip"): SlicedWork<Blob> {
  if (entries.length > MAX_ENTRIES) throw new Error("stored-zip-too-large");
  const files: BlobPart[] = [];
  const directory: Uint8Array<ArrayBuffer>[] = [];
  let offset = 0;
  for (const { name, data } of entries) {
    const nameBytes = encode(name);
    const content = isPacked(data) ? data : yield* packContent(data);
    const description = describeFile(nameBytes, content);
    files.push(buildHeader(LOCAL_HEADER, description), nameBytes, ...content.parts);
    directory.push(
      buildHeader(DIRECTORY_HEADER, [[2, VERSION], ...description, ...NO_COMMENT, [4, offset]]),
      nameBytes,
    );
    offset += LOCAL_HEADER.length + nameBytes.length + content.length;
  }
  const directoryLength = directory.reduce((sum, { length }) => sum + length, 0);
  if (offset + directoryLength > MAX_BYTES) throw new Error("stored-zip-too-large");
  const end = buildHeader(END_RECORD, [
    ...[zero(2), zero(2)],
    ...[count(entries.length), count(entries.length)],
    [4, directoryLength],
    [4, offset],
    zero(2),
  ]);
  return new Blob([...files, ...directory, end], { type: mimeType });
}

interface PackedContent {
  parts: Blob[];
  length: number;
  crc: number;
}

const isPacked = (data: ZipEntry["data"]): data is PackedContent => typeof data === "object" && "crc" in data;

/** The browser may put its blobs on the disk: of many large files, each is in memory only while it is packed. */
export function* packContent(data: FileContent): SlicedWork<PackedContent> {
  const parts = typeof data === "string" || data instanceof Uint8Array ? [data] : data;
  const content: PackedContent = { parts: [], length: 0, crc: 0 };
  for (const part of parts) {
    const bytes = encode(part);
    content.parts.push(new Blob([bytes]));
    content.length += bytes.length;
    content.crc = computeCrc32(bytes, content.crc);
    yield;
  }
  return content;
}

/** The field's length in bytes, and the number in it. */
type HeaderField = [bytes: 2 | 4, value: number];

const zero = (bytes: 2 | 4): HeaderField => [bytes, 0];
const count = (value: number): HeaderField => [2, value];

/** No comment, on the first disk, without attributes. */
const NO_COMMENT: HeaderField[] = [zero(2), zero(2), zero(2), zero(4)];

/** The fields that both headers of a file contain: it is stored uncompressed, with this length. */
function describeFile(name: Uint8Array, { crc, length }: PackedContent): HeaderField[] {
  const [flags, method, time, extraLength] = [zero(2), zero(2), zero(2), zero(2)];
  return [
    ...[count(VERSION), flags, method, time, count(FIRST_DAY)],
    ...[crc, length, length].map((value): HeaderField => [4, value]),
    ...[count(name.length), extraLength],
  ];
}

function buildHeader(kind: { signature: number; length: number }, fields: HeaderField[]): Uint8Array<ArrayBuffer> {
  const header = new DataView(new ArrayBuffer(kind.length));
  let place = 0;
  for (const [bytes, value] of [[4, kind.signature] satisfies HeaderField, ...fields]) {
    if (bytes === 2) header.setUint16(place, value, true);
    else header.setUint32(place, value, true);
    place += bytes;
  }
  return new Uint8Array(header.buffer);
}

const encode = (data: string | Uint8Array<ArrayBuffer>) =>
  typeof data === "string" ? new TextEncoder().encode(data) : data;

const crcTable = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
  return value;
});

/** The sum by which a ZIP tells whether a file is still as it was. It goes on from that of the part before. */
export function computeCrc32(bytes: Uint8Array, before = 0): number {
  let crc = ~before;
  for (const byte of bytes) crc = (crc >>> 8) ^ (crcTable[(crc ^ byte) & 0xff] ?? 0);
  return ~crc >>> 0;
}
