import { getBackendErrorReason } from "../../../core/backend/cloudErrors";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { firstText, toText } from "../../../core/rules/text";

/** 99Envios was never asked: its message says everything, and there is no portal to look into. */
export class UnsentGuideRequest extends Error {}

/** The one message of the carrier that names a fault which a shopkeeper can mend in the customer's record. */
const INCOMPLETE_NAME = "El nombre del cliente debe estar completo.";

export function formatGuideRequestError(error: unknown): string {
  const { message, details } = toFields(error);
  const text = firstText(message) || "No se pudo generar la guia 99Envios.";
  // Our own functions give their refusals a reason, the carrier doesn't.
  const isUnsent = error instanceof UnsentGuideRequest || getBackendErrorReason(error) !== "";
  if (isUnsent || text.startsWith(INCOMPLETE_NAME)) return text;
  const status = toText(toFields(details).status).trim();
  const detail = formatProviderErrorDetail(toFields(details), error);
  return [
    "No se pudo generar la guia en 99Envios. La cotizacion esta guardada, pero 99Envios rechazo la creacion de la guia.",
    status && `Estado: ${status}.`,
    detail && detail !== text ? `99Envios respondio: ${detail}` : text,
    "Antes de reintentar, verifica que esta guia no exista en el portal de 99Envios.",
  ]
    .filter(Boolean)
    .join(" ");
}

const LONGEST_DETAIL = 260;
const HTML_PAGE = /<!doctype html|<(html|head|body)\b|normalize(\.min)?\.css|<title[^>]*>\s*server error/i;
/** The status alone, in words. */
const BARE_FAILURE = /^99envios preenvio respondio 500/i;

/** The carrier's answer, as far as a person can read it. */
function formatProviderErrorDetail(details: Fields, error: unknown): string {
  const body = toFields(details.providerBody);
  const texts = [details.message, body.summary, body.title, body.raw, toFields(error).message]
    .map((text) => toText(text).trim().slice(0, LONGEST_DETAIL))
    .filter(Boolean);
  if (body.bodyType === "html" || texts.some((text) => HTML_PAGE.test(text))) {
    const isServerError = Boolean(body.title) || texts.some((text) => /server error/i.test(text));
    return isServerError
      ? "99Envios devolvio una pagina HTML de error del servidor."
      : "99Envios devolvio una pagina HTML de error en vez de una respuesta JSON.";
  }
  return texts.find((text) => !BARE_FAILURE.test(text)) ?? "";
}

/** What a person confirms by asking again. */
export const CHECK_CONFIRMATION =
  "Al reintentar confirmas que ya revisaste 99Envíos y que esta guía no existe en el portal.";
