/*
 * Chooses a Spanish sentence for an error of unknown shape by searching its code, or else its
 * message, for known fragments.
 */
import { toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText } from "../../core/rules/text";

/**
 * The patterns match anywhere in the text and must be in lower case, because the reason is lowered
 * first. The first match wins.
 */
const MESSAGES: [code: RegExp, message: string][] = [
  [/verified-email/, "Debes verificar el correo de la cuenta antes de activar MFA."],
  [/user-not-ready/, "Espera un momento mientras Quorvi confirma la sesion segura."],
  [/requires-recent-login|credential-too-old/, "Vuelve a iniciar sesion y repite la operacion."],
  [/invalid-verification-code|invalid-enrollment/, "El codigo no es valido o ya vencio."],
  [/unsupported-first-factor|operation-not-allowed/, "TOTP aun no esta habilitado en Firebase Identity Platform."],
];

/** Tells the person why an authenticator app couldn't be added or removed. */
export function getMfaErrorMessage(error: unknown): string {
  const { code, message } = toFields(error);
  // A code hides the message, so a message is searched only when the code has no text.
  const reason = toLowerText(firstText(code, message));
  const known = MESSAGES.find(([codes]) => codes.test(reason));
  return known?.[1] ?? "No fue posible completar la configuracion MFA.";
}
