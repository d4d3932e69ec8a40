import { isRecord } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";

/** Records of different ages name the same picture in different ways. */
const LOGO_FIELDS = [
  ...["dataUrl", "src", "path", "storagePath", "fullPath", "url"],
  ...["publicUrl", "imageUrl", "logoUrl", "downloadUrl", "downloadURL"],
];

/** All addresses where the logo may lie, from an address, a record with several, or a list of them. */
export function listReceiptLogoCandidates(source: unknown): string[] {
  if (Array.isArray(source)) return source.flatMap(listReceiptLogoCandidates);
  if (isRecord(source)) return listReceiptLogoCandidates(LOGO_FIELDS.map((field) => source[field]));
  const candidate = toText(source).trim();
  return candidate ? [candidate] : [];
}
