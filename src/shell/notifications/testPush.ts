/*
 * Sends a push from the cloud to this very device and tells the developer in a banner how it went.
 * A run passes two gates, the signed-in email and the device's registration, before it calls the
 * cloud function with the device's token. Refused answers and thrown errors both end in the same
 * description, which joins whatever texts they carry and looks for the first known sign. The
 * shared isRunning flag is true only while the call is under way.
 */
import { create } from "zustand";
import { createFunctionCaller } from "../../core/backend/callableClient";
import { callableClientSettings } from "../../core/backend/callableClientSettings";
import { toFields } from "../../core/rules/cloudValues";
import { isDeveloperEmail } from "../../core/rules/profiles";
import { asArray } from "../../core/rules/text";
import { appCacheTag } from "../../core/settings/buildInfo";
import { joinFailureTexts } from "../../notifications/push/registrationFailure";
import { showNotification } from "../services/notices";
import { useSession } from "../state/session";
import { refreshPushRegistrationStatus } from "./deviceRegistration";

/** Developers try the whole way of a push, from the cloud to the device that they hold. */
export const useTestPush = create<{ isRunning: boolean }>(() => ({ isRunning: false }));

/**
 * Nothing here is certain to be present, so readers need a fallback for each field. Only an ok
 * that is exactly true counts as sent; an answer without it is told as a failure.
 */
interface TestPushAnswer {
  ok?: boolean;
  successCount?: number;
  failureCount?: number;
  tokenCount?: number;
  reason?: string;
  code?: string;
  message?: string;
  errors?: { code?: string; message?: string }[];
}

const callFunction = createFunctionCaller(callableClientSettings, { unreachable: "Sin conexión con la nube." });

export async function runDeveloperTestPush(): Promise<void> {
  if (!isDeveloperEmail(useSession.getState().authUser?.email)) {
    showNotification("La prueba push controlada solo esta disponible para developer autorizado.", "error");
    return;
  }
  // Asked before the flag is raised, so that neither early return can leave isRunning set.
  const registration = refreshPushRegistrationStatus();
  if (!registration?.enabled) {
    showNotification("Registra este dispositivo antes de enviar una prueba push.", "error");
    return;
  }
  // From here on the finally block lowers the flag again, whether the push was sent, refused or
  // thrown.
  useTestPush.setState({ isRunning: true });
  try {
    const answer = await sendDeveloperTestPush(registration.tokenId);
    if (answer.ok === true) {
      showNotification("Prueba push enviada a este dispositivo.");
      refreshPushRegistrationStatus();
    } else showNotification(`No se pudo enviar la prueba push: ${describeTestPushFailure(answer)}`, "error");
  } catch (error) {
    console.warn("No se pudo enviar prueba push:", error);
    showNotification(`No se pudo enviar prueba push: ${describeTestPushFailure({}, error)}`, "error");
  } finally {
    useTestPush.setState({ isRunning: false });
  }
}

async function sendDeveloperTestPush(tokenId: string): Promise<TestPushAnswer> {
  const answer = await callFunction<TestPushAnswer | null>("notificationSendDeveloperTestPush", {
    tokenId,
    title: "Quorvi prueba",
    body: "Push real controlado recibido en este dispositivo.",
    deeplink: "/?open=admin",
    testId: `developer-ui-${Date.now()}`,
  });
  // A null answer becomes an empty one, which reads as a failure with the text "tokens: 0,
  // enviados: 0, fallidos: 0".
  return answer ?? {};
}

/**
 * Takes a refused answer, or an empty one together with the error that was thrown. The answer's
 * own texts come first in the joined detail, then those of the error, then those in the error's
 * details.
 */
function describeTestPushFailure(answer: TestPushAnswer, error?: unknown): string {
  const { code, message, details } = toFields(error);
  const { reason, message: detailMessage } = toFields(details);
  const items = asArray(answer.errors).flatMap((item) => [item.code, item.message]);
  const answered = [answer.reason, answer.code, answer.message, ...items];
  const detail = joinFailureTexts([...answered, code, message, reason, detailMessage], 260);
  const { tokenCount = 0, successCount = 0, failureCount = 0 } = answer;
  const counts = `tokens: ${tokenCount}, enviados: ${successCount}, fallidos: ${failureCount}`;
  // The signs are tried in the order of the table, and the first match words the message. An error
  // with code "x" and message "internal" gives the detail "x | internal", which only the last
  // entry fits. A detail that fits none is shown as it is, and the counts appear only when there
  // is no detail at all.
  return FAILURES.find(([signs]) => signs.test(detail))?.[1](detail) ?? (detail || counts);
}

/** The first that fits: "authorization" is about the session, whatever else is said. */
const FAILURES: [signs: RegExp, describe: (detail: string) => string][] = [
  [
    /no-active-token|no_tokens|no token/i,
    () => "No hay token activo para este usuario. Activa Notificaciones otra vez.",
  ],
  [/auth/i, () => "La funcion no recibio una sesion valida. Cierra y vuelve a iniciar sesion."],
  [/permiso|permission/i, () => "Permiso denegado al probar FCM. Revisa la sesion y permisos de la funcion."],
  [
    /not-found|function.*not|no esta disponible|not available/is,
    () =>
      `La prueba manual no pudo confirmar la callable notificationSendDeveloperTestPush en us-central1 desde este bundle. Si las notificaciones reales llegan, apunta a cache de PWA/app instalada o sesion del callable; no bloquea el registro del dispositivo. Build ${appCacheTag}. Usa Actualizar app si aparece y vuelve a probar.`,
  ],
  [
    /registration-token-not-registered|invalid-registration-token|invalid-argument/i,
    () => "Token FCM invalido. Vuelve a activar notificaciones para renovar el token.",
  ],
  [
    /\b9\b|internal|function-error/i,
    (detail) => `Error interno de Functions/FCM. Detalle: ${detail}. Revisa logs de sendTestNotificationToMe.`,
  ],
];
