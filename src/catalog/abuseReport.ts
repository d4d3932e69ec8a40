import { toFields } from "../core/rules/cloudValues";
import { firstText, sanitizePlainText } from "../core/rules/text";
import { abuseReportEmail } from "../core/settings/deploymentSettings";

/** Returns the link that opens a mail to Quorvi about a store's catalog, in the buyer's own mail application. */
export function buildAbuseReportMailLink(catalog: object, catalogId: string): string {
  const { storeName, store } = toFields(catalog);
  const name = sanitizePlainText(firstText(storeName, toFields(store).name, "Catalogo Quorvi"), 120);
  const body = [
    "Hola Quorvi, quiero reportar una posible irregularidad o estafa en este catalogo.",
    "",
    `Tienda/catalogo: ${name}`,
    `Catalogo ID: ${sanitizePlainText(catalogId, 120)}`,
    `URL: ${globalThis.location?.href ?? ""}`,
    "",
    "Describe aqui que sucedio:",
  ].join("\n");
  const subject = `Reportar abuso en catalogo Quorvi: ${name}`;
  return `mailto:${abuseReportEmail}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
}
