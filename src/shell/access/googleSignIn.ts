/*
 * Starts a Google sign-in by the native, redirect or popup road and sorts out its failures. A
 * demand for a second factor becomes a TOTP challenge, which submitTotpCode completes; other
 * failures end in a notice, except a conflict during a redirect, which goes back to the pick-up in
 * googleRedirect. Google sign-in and audit mode share the signingIn flag, so neither starts while
 * the other runs.
 */
import { signInAnonymously } from "firebase/auth";
import { backendAuth } from "../../core/backend/backendAuth";
import {
  canLeaveForGoogle,
  signInWithGooglePopup,
  signInWithGoogleRedirect,
  signInWithGoogleTokens,
} from "../../core/backend/googleSignIn";
import {
  getAuthErrorCode,
  getGoogleSignInErrorMessage,
  isGooglePopupConflictError,
  shouldUseGoogleRedirectSignIn,
} from "../../core/backend/googleSignInRules";
import { authPersistenceReady } from "../../core/backend/secureSession";
import { isMultiFactorRequiredError, resolveTotpSignIn } from "../../core/backend/twoStepVerification";
import { quorviLogger } from "../../core/diagnostics/quorviLogger";
import { isAuditModeRequested } from "../../core/diagnostics/supportSwitches";
import { signInWithNativeGoogleIfAvailable } from "../../core/native/googleSignIn";
import { isAndroidBrowser, isIosBrowser } from "../../core/native/mobileBrowsers";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { readLanguagePreference } from "../../core/preferences/language";
import { toText } from "../../core/rules/text";
import { isChatIsolated } from "../../core/settings/edition";
import { isStandalone } from "../../core/startup/entryRoute";
import { showNotification } from "../services/notices";
import { resumeGoogleRedirect, setGoogleRedirectPending } from "./googleRedirect";
import { describeSignInSettings } from "./signInSettings";
import { askForTotpCode, changeTotpChallenge, dropTotpChallenge, useSignIn } from "./signInState";

type SignInMode = "native" | "redirect" | "popup";

/**
 * The native shell is settled first and never reaches the redirect rules. Elsewhere both the rules
 * and canLeaveForGoogle must agree to a redirect: if the rules want one but the page can't leave,
 * the answer is "popup".
 */
export function chooseSignInMode(): SignInMode {
  if (isQuorviNativeAndroid()) return "native";
  const leaves = shouldUseGoogleRedirectSignIn({
    isNativeAndroid: false,
    isStandalone: isStandalone(),
    isMobileWeb: isAndroidBrowser() || isIosBrowser(),
    isChatIsolated: isChatIsolated(),
    hostname: window.location.hostname,
    authDomain: backendAuth.config.authDomain,
  });
  return leaves && canLeaveForGoogle ? "redirect" : "popup";
}

const roads: Record<SignInMode, () => Promise<unknown>> = {
  async native() {
    await authPersistenceReady;
    const { idToken, accessToken } = (await signInWithNativeGoogleIfAvailable())?.credential ?? {};
    // One token of the two is enough. When the native call gives nothing back, both are undefined
    // and the sign-in fails here, before Firebase is asked.
    if (!idToken && !accessToken) throw new Error("native-google-credential-missing");
    return signInWithGoogleTokens(idToken, accessToken);
  },
  redirect() {
    // Written before the call, since once the page starts to leave, code after it may not run.
    // Without the marker, the returning page would not look for an answer.
    setGoogleRedirectPending(true);
    return signInWithGoogleRedirect();
  },
  popup: signInWithGooglePopup,
};

/** Signs in with Google. It returns nothing, since the session's listener learns who has signed in. */
export async function signInWithGoogle(): Promise<void> {
  // Check and set happen without an await between them, so a double click starts one sign-in.
  if (useSignIn.getState().signingIn) return;
  useSignIn.setState({ signingIn: true });
  const mode = chooseSignInMode();
  try {
    await roads[mode]();
  } catch (error) {
    handleFailure(error, mode);
  } finally {
    useSignIn.setState({ signingIn: false });
  }
}

function handleFailure(error: unknown, mode: SignInMode): void {
  const code = getAuthErrorCode(error);
  const redirect = mode === "redirect";
  // Tested first, because a missing second factor is a step of the sign-in and must not be
  // announced as a failure.
  if (isMultiFactorRequiredError(error)) {
    askForTotpCode(error);
    return;
  }
  // The marker must still be there: the event makes pickUpRedirect look for it, and nothing would
  // happen without it. No notice is shown here, since the pick-up reports its own outcome. The
  // event has an effect only while the hook is mounted and no other run is under way.
  if (redirect && isGooglePopupConflictError(code)) {
    resumeGoogleRedirect();
    return;
  }
  // The page didn't leave, so no answer will come. A marker left behind would make the next
  // pick-up wait for one and show a second error.
  if (redirect) setGoogleRedirectPending(false);
  quorviLogger.warn("Login con Google no completado", { code: code || "unknown", mode });
  if (redirect) quorviLogger.warn("Quorvi OAuth redirect diagnostic", { ...describeSignInSettings(), code });
  const language = readLanguagePreference();
  const message =
    mode === "native" ? describeNativeFailure(error) : getGoogleSignInErrorMessage(error, { redirect, language });
  showNotification(message, "error");
}

const LONGEST_DETAIL = 160;

/** Inside the Android shell most failures are the build's own: the message says what to mend. */
function describeNativeFailure(error: unknown): string {
  const isEnglish = readLanguagePreference() === "en";
  // The fallback to an empty object lets even a thrown null or undefined be taken apart.
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  // Code and message are searched as one text, ignoring case, since either may carry the telling
  // word.
  if (/10|developer_error|configuration/i.test(`${toText(code)} ${toText(message)}`)) {
    return isEnglish
      ? "Native Google sign-in could not be completed because the Android OAuth client is missing. Register SHA-1/SHA-256 in Firebase, download google-services.json again, and rebuild the APK."
      : "No se completó el inicio nativo de Google: falta el cliente OAuth Android. Registra SHA-1/SHA-256 en Firebase, descarga de nuevo google-services.json y recompila la APK.";
  }
  // The code is preferred to the message. The cut applies to this detail alone, so the advice
  // after it is shown in full.
  const detail = toText(code || message || "error desconocido").slice(0, LONGEST_DETAIL);
  return isEnglish
    ? `Native Google sign-in could not be completed: ${detail}. Check the Android configuration in Firebase.`
    : `No se completó el inicio nativo de Google: ${detail}. Revisa la configuración Android de Firebase.`;
}

export async function submitTotpCode(): Promise<void> {
  const { totpChallenge } = useSignIn.getState();
  if (!totpChallenge || totpChallenge.busy) return;
  // Busy is set before the first await, so a second press returns above. What is sent comes from
  // the snapshot already taken, even if the field changes meanwhile.
  changeTotpChallenge({ busy: true, error: "" });
  const { sourceError, code } = totpChallenge;
  try {
    await resolveTotpSignIn({ auth: backendAuth, error: sourceError, verificationCode: code });
    // Dropped only on success. After a failure the challenge keeps its source error, so another
    // code can be tried without starting over.
    dropTotpChallenge();
  } catch {
    const error =
      readLanguagePreference() === "en" ? "The code is invalid or has expired." : "El código no es válido o ya venció.";
    changeTotpChallenge({ busy: false, error });
  }
}

/** Signs in reviewers without a Google account, and only if the address asks for it. */
export async function startAuditMode(): Promise<void> {
  if (!isAuditModeRequested() || useSignIn.getState().signingIn) return;
  useSignIn.setState({ signingIn: true });
  const isEnglish = readLanguagePreference() === "en";
  try {
    // While audit mode is requested, runAccessFlow leaves this nameless session alone when a
    // request for access fails.
    await signInAnonymously(backendAuth);
    showNotification(isEnglish ? "Anonymous audit mode is active" : "Modo de auditoría anónimo activo");
  } catch (error) {
    quorviLogger.warn("No se pudo iniciar auditoria anonima:", { error });
    showNotification(
      isEnglish ? "Audit mode could not be started" : "No se pudo iniciar el modo de auditoría",
      "error",
    );
  } finally {
    useSignIn.setState({ signingIn: false });
  }
}
