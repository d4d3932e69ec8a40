import type { Language } from "../preferences/language";
import { toLowerText, toText } from "../rules/text";

/** How a person comes in with Google, and what they read when it fails. */
interface SignInSurroundings {
  isNativeAndroid: boolean;
  /** Opened from the home screen. */
  isStandalone: boolean;
  isMobileWeb: boolean;
  isChatIsolated?: boolean;
  hostname: string;
  authDomain?: string;
}

/**
 * Google's page in place of ours, or in a window of its own. Installed applications and phones lose such windows; but
 * only a page on the sign-in domain itself gets the answer back after a redirect.
 */
export function shouldUseGoogleRedirectSignIn({
  isNativeAndroid,
  isStandalone,
  isMobileWeb,
  isChatIsolated = false,
  hostname,
  authDomain = "",
}: SignInSurroundings): boolean {
  if (isNativeAndroid) return false;
  return isChatIsolated || ((isStandalone || isMobileWeb) && normalizeHost(hostname) === normalizeHost(authDomain));
}

/** The host in small letters, without its port. */
export function normalizeHost(host: string): string {
  return host.trim().toLowerCase().split(":")[0] ?? "";
}

const REDIRECT_LIFETIME_MS = 15 * 60_000;

/** Left behind by a page that goes to Google, for the page that comes back. */
export function createGoogleRedirectMarker(): string {
  return String(Date.now());
}

export function isGoogleRedirectMarkerFresh(marker: unknown, now = Date.now()): boolean {
  const text = toText(marker).trim();
  if (!text) return false;
  if (text === "1") return true;
  const age = now - Number(text);
  return age >= 0 && age <= REDIRECT_LIFETIME_MS;
}

export function getAuthErrorCode(error: unknown): string {
  const code = typeof error === "object" && error !== null && "code" in error ? error.code : "";
  return toLowerText(code).trim();
}

/** Whether another window or redirect was in the way, which may still bring the person in. */
export function isGooglePopupConflictError(code: unknown): boolean {
  return /cancelled-popup-request|redirect-operation-pending|popup-closed-by-user/.test(toLowerText(code));
}

type Texts = Record<Language, string>;

const CANCELLED: Texts = {
  es: "El inicio con Google fue cancelado antes de completarse.",
  en: "Google sign-in was canceled before it finished.",
};

const NOT_RETURNED: Texts = {
  es: "El inicio con Google no terminó de regresar a Quorvi. Intenta de nuevo.",
  en: "Google sign-in did not finish returning to Quorvi. Try again.",
};

const FAILURES: Record<string, Texts> = {
  "popup-blocked": {
    es: "El navegador bloqueó la ventana de Google. Habilita las ventanas emergentes para Quorvi e intenta de nuevo.",
    en: "Your browser blocked the Google window. Allow pop-ups for Quorvi and try again.",
  },
  "network-request-failed": {
    es: "No se pudo conectar con Google. Revisa tu conexión e intenta de nuevo.",
    en: "Quorvi could not connect to Google. Check your connection and try again.",
  },
  "unauthorized-domain": {
    es: "Este dominio de Quorvi no está autorizado para iniciar con Google.",
    en: "This Quorvi domain is not authorized for Google sign-in.",
  },
  "web-storage-unsupported": {
    es: "El navegador está bloqueando el almacenamiento necesario para iniciar con Google.",
    en: "Your browser is blocking the storage required for Google sign-in.",
  },
  "operation-not-allowed": {
    es: "El inicio con Google no está habilitado en este momento.",
    en: "Google sign-in is not available right now.",
  },
};

interface MessageOptions {
  redirect?: boolean;
  language?: Language;
}

export function getGoogleSignInErrorMessage(
  error: unknown,
  { redirect = false, language = "es" }: MessageOptions = {},
): string {
  const code = getAuthErrorCode(error);
  const wasCancelled =
    code.includes("redirect-cancelled-by-user") || (!redirect && code.includes("popup-closed-by-user"));
  if (wasCancelled) return CANCELLED[language];
  const didNotReturn = code.includes("redirect-result-unavailable") || isGooglePopupConflictError(code);
  if (redirect && didNotReturn) return NOT_RETURNED[language];
  const known = Object.keys(FAILURES).find((sign) => code.includes(sign));
  return (known && FAILURES[known]?.[language]) || composeMessage(code, redirect, language);
}

function composeMessage(code: string, redirect: boolean, language: Language): string {
  const detail = code && ` (${code})`;
  return language === "en"
    ? `Google sign-in${redirect ? " redirect" : ""} could not be completed${detail}. Try again.`
    : `No se completó el ${redirect ? "retorno" : "inicio"} con Google${detail}. Intenta de nuevo.`;
}
