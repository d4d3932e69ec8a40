import { crc32 } from "node:zlib";

interface StoredFile {
  name: string;
  text: string;
  /** Whether it is still as it was when it was packed. */
  isIntact: boolean;
}

/** The files of an archive, found as any program finds them: from its end. */
export async function readStoredZip(archive: Blob): Promise<StoredFile[]> {
  const bytes = Buffer.from(await archive.arrayBuffer());
  const end = bytes.length - 22;
  let place = bytes.readUInt32LE(end + 16);
  return Array.from({ length: bytes.readUInt16LE(end + 10) }, () => {
    const nameLength = bytes.readUInt16LE(place + 28);
    const name = bytes.toString("utf8", place + 46, place + 46 + nameLength);
    const fileAt = bytes.readUInt32LE(place + 42) + 30 + nameLength;
    const content = bytes.subarray(fileAt, fileAt + bytes.readUInt32LE(place + 24));
    const isIntact = crc32(content) === bytes.readUInt32LE(place + 16);
    place += 46 + nameLength;
    return { name, text: content.toString("utf8"), isIntact };
  });
}
