import type { DetectedBarcode } from "barcode-detector/ponyfill";

/**
 * How the twelve digits of an American code shorten to the eight under its narrow form: zeros go, and the last digit but
 * one tells which.
 */
const SHORT_FORMS: [RegExp, string][] = [
  [/^(\d)(\d\d)([0-2])0000(\d{3})(\d)$/, "$1$2$4$3$5"],
  [/^(\d)(\d{3})00000(\d\d)(\d)$/, "$1$2$33$4"],
  [/^(\d)(\d{4})00000(\d)(\d)$/, "$1$2$34$4"],
  [/^(\d)(\d{5})0000([5-9])(\d)$/, "$1$2$3$4"],
];

/**
 * The code as it stands under the bars and as connected readers type it. Some detectors pad American codes to the
 * thirteen digits of the others, and a product saved with one device would then be unknown to the next.
 */
export function getPrintedCode({ format, rawValue }: Pick<DetectedBarcode, "format" | "rawValue">): string {
  const code = rawValue.trim();
  const isRetail = format === "ean_13" || format === "upc_a" || format === "upc_e";
  const unpadded = isRetail ? code.replace(/^0(?=\d{12}$)/, "") : code;
  if (format !== "upc_e") return unpadded;
  const [pattern, short] = SHORT_FORMS.find(([form]) => form.test(unpadded)) ?? [];
  return pattern && short ? unpadded.replace(pattern, short) : unpadded;
}
