import { isRecord } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";

/** Records of different ages name the same picture in different ways. */
const LOGO_FIELDS = [
  ...["dataUrl", "src", "path", "storagePath", "fullPath", "url"],
  ...["publicUrl", "imageUrl", "logoUrl", "downloadUrl", "downloadURL"],
];

/** All places where a logo may lie, of an address, of a record with several, or of a list of them. */
export function listReceiptLogoCandidates(source: unknown): string[] {
  if (Array.isArray(source)) return source.flatMap(listReceiptLogoCandidates);
  if (isRecord(source)) return listReceiptLogoCandidates(LOGO_FIELDS.map((field) => source[field]));
  const candidate = toText(source).trim();
  return candidate ? [candidate] : [];
}
