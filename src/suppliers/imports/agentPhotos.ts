import { fetchFile, isWebAddress, readBase64AsBlob } from "../../core/native/fileContents";
import { releaseImage } from "../../ui/images/raceImages";
import { loadRemoteImageObjectUrl } from "../../ui/images/remoteImages";
import { encodeImportPhoto } from "./importPhoto";

/** A photo in one of the formats that a PDF can hold. */
interface PdfPhoto {
  bytes: Uint8Array;
  type: "png" | "jpg";
}

/** Photos up to this size go into the PDF unchanged. */
const LARGEST_BYTES = 1.5 * 1024 * 1024;

/**
 * Loads a photo from the address, or the data URL, that an import holds. Returns null when it can't be loaded or read.
 */
export async function loadImportImageBytes(reference: string): Promise<PdfPhoto | null> {
  const photo = await readPhoto(reference).catch(() => null);
  return photo && prepareImageForPdf(photo, findPhotoType(photo, reference));
}

async function readPhoto(reference: string): Promise<Blob | null> {
  const [, inlineType] = /^data:(image\/[\w.+-]+);base64,/i.exec(reference) ?? [];
  if (inlineType) return readBase64AsBlob(reference, inlineType.toLowerCase());
  if (reference.startsWith("blob:")) return fetchFile(reference);
  if (!isWebAddress(reference)) return null;
  const address = await loadRemoteImageObjectUrl(reference);
  try {
    return address ? await fetchFile(address) : null;
  } finally {
    releaseImage(address);
  }
}

/** The extension in the address counts only when the file itself has no type. */
function findPhotoType({ type }: Blob, reference: string): PdfPhoto["type"] | undefined {
  const extension = /\.(png|jpe?g)(?:[?#]|$)/i.exec(reference.startsWith("data:") ? "" : reference)?.[1] ?? "";
  const name = type.startsWith("image/") ? type.slice("image/".length) : extension.toLowerCase();
  if (name === "png") return "png";
  return name === "jpeg" || name === "jpg" ? "jpg" : undefined;
}

async function prepareImageForPdf(photo: Blob, type: PdfPhoto["type"] | undefined): Promise<PdfPhoto | null> {
  if (type && photo.size <= LARGEST_BYTES) return { bytes: await readBytes(photo), type };
  const picture = await encodeImportPhoto(photo, LARGEST_BYTES).catch(() => null);
  if (picture) return { bytes: await readBytes(picture), type: "jpg" };
  return type ? { bytes: await readBytes(photo), type } : null;
}

const readBytes = async (photo: Blob) => new Uint8Array(await photo.arrayBuffer());
