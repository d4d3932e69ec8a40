/*
 * Turns whatever a failed push registration threw into one Spanish sentence for the person. The
 * texts are gathered from the error and its nested fields and joined into one line, which is then
 * matched against the known messages. Without a match, the line itself is shown behind a general
 * introduction.
 */
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** Tells the person why this device couldn't be registered. */
export function describePushRegistrationError(error: unknown): string {
  const { code, message, details, customData } = toFields(error);
  const { reason, message: detailMessage } = toFields(details);
  const { serverResponse } = toFields(customData);
  const detail = joinFailureTexts([code, message, reason, detailMessage, serverResponse], 220) || "error desconocido";
  // The order of MESSAGES matters: "permission-blocked | vapid" gets the permission text, not the
  // one about the key.
  const [, text] = MESSAGES.find(([signs]) => signs.test(detail)) ?? [];
  return (
    text ??
    `${/messaging|token/i.test(detail) ? "No se pudo obtener token FCM" : "No se pudo registrar FCM"}: ${detail}`
  );
}

/** The messages and the errors they belong to. The first match is used. */
const MESSAGES: [signs: RegExp, message: string][] = [
  [/permission|denied/i, "No se pudo registrar el token: permiso o reglas bloqueadas."],
  [/service-worker|sw/i, "No se pudo registrar el token: el service worker no esta listo."],
  [/vapid/i, "No se pudo registrar el token: falta o falla la clave Web Push."],
];

export function joinFailureTexts(texts: unknown[], maxLength: number): string {
  return texts.map(toText).filter(Boolean).join(" | ").slice(0, maxLength);
}
