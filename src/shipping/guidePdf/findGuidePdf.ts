import { isWebAddress } from "../../core/native/fileContents";
import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/**
 * The fields that can hold a guide's PDF, as a text or as an address. Carriers use many names, and place them deep
 * inside their answers.
 */
const CONTENT_FIELDS = ["pdfBase64", "fileBase64", "base64", "pdf"];
const ADDRESS_FIELDS = ["pdfUrl", "providerDownloadUrl", "downloadUrl", "fileUrl", "url", "link", "guidePdfUrl"];

const DEEPEST_LEVEL = 5;
const PDF_DATA_ADDRESS = /^data:application\/pdf;base64,/i;
/** Shorter texts are ids or tokens. */
const SHORTEST_CONTENT = 800;

/** Returns an empty text when there is no PDF in the answer. */
export function findGuidePdfBase64(answer: unknown): string {
  return findNamedText(toFields(answer), CONTENT_FIELDS, startsAsPdf) || findText(answer, isLikeContent);
}

/** Returns an empty text when there is no address in the answer. */
export function findGuidePdfUrl(answer: unknown): string {
  return findNamedText(toFields(answer), ADDRESS_FIELDS, isWebAddress) || findText(answer, isLikePdfAddress);
}

/** In base64 every PDF begins with the same letters. */
const startsAsPdf = (text: string) =>
  PDF_DATA_ADDRESS.test(text) || text.slice(0, 80).replace(/\s/g, "").startsWith("JVBERi0");

const isLikeContent = (text: string) =>
  PDF_DATA_ADDRESS.test(text) || (text.length > SHORTEST_CONTENT && /^[a-z\d+/=\s]+$/i.test(text));

const isLikePdfAddress = (text: string) =>
  isWebAddress(text) && (/\.pdf($|[?#])/i.test(text) || /pdf|guia|rotulo|label|download|descarga/i.test(text));

function findNamedText(answer: Fields, names: readonly string[], isWanted: (text: string) => boolean): string {
  return names.map((name) => toText(answer[name])).find(isWanted) ?? "";
}

function findText(value: unknown, isWanted: (text: string) => boolean, level = 0): string {
  if (typeof value === "string") return isWanted(value) ? value : "";
  if (level === DEEPEST_LEVEL || !(Array.isArray(value) || isRecord(value))) return "";
  for (const member of Object.values(value)) {
    const found = findText(member, isWanted, level + 1);
    if (found) return found;
  }
  return "";
}
