import { computeCrc32 } from "../../core/runtime/storedZip";
import { invoiceReaderLimits } from "./limits";

/** Opens ZIP files from suppliers. Every value in them is checked before it is used. */
const zipSignatures = Object.freeze({
  localFile: 0x04034b50,
  centralFile: 0x02014b50,
  endOfCentralDirectory: 0x06054b50,
});

interface ZipEntry {
  /** The path with "/" between folders. The path of a folder itself ends in "/". */
  path: string;
  isEncrypted: boolean;
  method: number;
  crc: number;
  compressedSize: number;
  size: number;
  localHeaderAt: number;
}

type Bytes = Uint8Array<ArrayBuffer>;

const END_RECORD_LENGTH = 22;
const LONGEST_COMMENT = 65_535;
const DIRECTORY_HEADER_LENGTH = 46;
const LOCAL_HEADER_LENGTH = 30;

const ENCRYPTED = 1;
const NAMED_IN_UTF8 = 2_048;
const STORED = 0;
const DEFLATED = 8;

const TOO_LARGE = "El contenido expandido del ZIP supera el límite seguro.";
const NOT_INTACT = "No fue posible verificar la integridad de un archivo del ZIP.";

/** Finds the record at the end of every ZIP, which only a comment may follow. Returns -1 when the file is no ZIP. */
export function findZipEndOfCentralDirectory(view: DataView): number {
  const last = view.byteLength - END_RECORD_LENGTH;
  for (let at = last; at >= Math.max(0, last - LONGEST_COMMENT); at--) {
    if (view.getUint32(at, true) === zipSignatures.endOfCentralDirectory) return at;
  }
  return -1;
}

/** Lists the entries of the directory, including folders. */
export function* listZipEntries(bytes: Bytes): Generator<ZipEntry> {
  const view = new DataView(bytes.buffer);
  const end = findZipEndOfCentralDirectory(view);
  if (end < 0) throw new Error("El ZIP está dañado o no tiene un directorio válido.");
  const isSplit = view.getUint16(end + 4, true) !== 0 || view.getUint16(end + 6, true) !== 0;
  if (isSplit) throw new Error("Los ZIP divididos en varios archivos no son compatibles.");
  const count = view.getUint16(end + 10, true);
  const { maxZipEntries } = invoiceReaderLimits;
  if (count > maxZipEntries) throw new Error(`El ZIP contiene más de ${maxZipEntries} archivos.`);

  let at = view.getUint32(end + 16, true);
  for (let entry = 0; entry < count; entry++) {
    if (!hasHeader(view, at, DIRECTORY_HEADER_LENGTH, zipSignatures.centralFile)) {
      throw new Error("El directorio del ZIP está incompleto.");
    }
    yield readEntry(bytes, view, at);
    const lengths = [28, 30, 32].map((field) => view.getUint16(at + field, true));
    at += lengths.reduce((sum, length) => sum + length, DIRECTORY_HEADER_LENGTH);
  }
}

function readEntry(bytes: Bytes, view: DataView, at: number): ZipEntry {
  const nameAt = at + DIRECTORY_HEADER_LENGTH;
  const nameEnd = nameAt + view.getUint16(at + 28, true);
  if (nameEnd > bytes.length) throw new Error("El ZIP contiene un nombre de archivo inválido.");
  const flags = view.getUint16(at + 8, true);
  const encoding = flags & NAMED_IN_UTF8 ? "utf-8" : "windows-1252";
  return {
    path: new TextDecoder(encoding).decode(bytes.subarray(nameAt, nameEnd)),
    isEncrypted: (flags & ENCRYPTED) !== 0,
    method: view.getUint16(at + 10, true),
    crc: view.getUint32(at + 16, true),
    compressedSize: view.getUint32(at + 20, true),
    size: view.getUint32(at + 24, true),
    localHeaderAt: view.getUint32(at + 42, true),
  };
}

function hasHeader(view: DataView, at: number, length: number, signature: number): boolean {
  return at + length <= view.byteLength && view.getUint32(at, true) === signature;
}

/** Expands an entry. `expandedBytes` is the size of the entries that were expanded before it. */
export async function expandZipEntry(bytes: Bytes, entry: ZipEntry, expandedBytes: number): Promise<Bytes> {
  const { maxBytes, maxZipExpandedBytes } = invoiceReaderLimits;
  const limit = Math.min(maxBytes, maxZipExpandedBytes - expandedBytes);
  if (entry.isEncrypted) throw new Error("Los ZIP protegidos con contraseña no son compatibles.");
  if (entry.method !== STORED && entry.method !== DEFLATED) {
    throw new Error("El ZIP usa un método de compresión no compatible.");
  }
  if (entry.size > limit) throw new Error(TOO_LARGE);
  const packed = findContent(bytes, entry);
  const content = entry.method === STORED ? packed : await inflateZipEntry(packed, limit);
  if (content.length !== entry.size || computeCrc32(content) !== entry.crc) throw new Error(NOT_INTACT);
  return content;
}

function findContent(bytes: Bytes, { localHeaderAt: at, compressedSize }: ZipEntry): Bytes {
  const view = new DataView(bytes.buffer);
  if (!hasHeader(view, at, LOCAL_HEADER_LENGTH, zipSignatures.localFile)) {
    throw new Error("El ZIP contiene una entrada dañada.");
  }
  const start = at + LOCAL_HEADER_LENGTH + view.getUint16(at + 26, true) + view.getUint16(at + 28, true);
  if (start + compressedSize > bytes.length) throw new Error("El ZIP contiene datos incompletos.");
  return bytes.subarray(start, start + compressedSize);
}

/**
 * Expands the data but stops at the limit, because a few bytes can expand without end, whatever size they claim to
 * have.
 */
async function inflateZipEntry(compressed: Bytes, maxBytes: number): Promise<Bytes> {
  const reader = streamInPieces(compressed).pipeThrough(createInflater()).getReader();
  const chunks: Bytes[] = [];
  let length = 0;
  while (true) {
    const { done, value } = await reader.read().catch((cause: unknown) => {
      throw new Error(NOT_INTACT, { cause });
    });
    if (done) break;
    length += value.length;
    if (length > maxBytes) {
      reader.cancel().catch(() => {});
      throw new Error(TOO_LARGE);
    }
    chunks.push(value);
  }
  return new Uint8Array(await new Blob(chunks).arrayBuffer());
}

/**
 * The data are passed on in small pieces, because a browser expands each piece completely before it can be stopped, to
 * up to a thousand times its length.
 */
const PIECE_BYTES = 8 * 1024;

function streamInPieces(bytes: Bytes): ReadableStream<Bytes> {
  let place = 0;
  return new ReadableStream({
    pull(controller) {
      if (place >= bytes.length) return controller.close();
      controller.enqueue(bytes.subarray(place, place + PIECE_BYTES));
      place += PIECE_BYTES;
    },
  });
}

function createInflater(): DecompressionStream {
  if (typeof DecompressionStream === "undefined") {
    throw new Error(
      "Este navegador no puede descomprimir el ZIP localmente. Extrae el XML o PDF e inténtalo de nuevo.",
    );
  }
  try {
    return new DecompressionStream("deflate-raw");
  } catch (cause) {
    const message =
      "Este navegador no admite el método de compresión del ZIP. Extrae el XML o PDF e inténtalo de nuevo.";
    throw new Error(message, { cause });
  }
}
