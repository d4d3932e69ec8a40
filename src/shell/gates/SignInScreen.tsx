/*
 * Draws the page for signing in, with Google or through StaffAccess, in the look of either the
 * full application or the chat edition. The state of a sign-in is shared through useSignIn: the
 * buttons read signingIn from it, and SecondStep opens its dialog when a challenge appears there.
 * Two hooks work beside the page, one for the result of a Google redirect and one that watches for
 * a newer build while nothing is going on. The chat edition leaves out staff access, the privacy
 * line and the install button, and shows sign-in diagnostics instead.
 */
import { Download, ShieldCheck } from "lucide-react";
import { type FormEvent, useEffect } from "react";
import { backendAuth } from "../../core/backend/backendAuth";
import { normalizeTotpCode } from "../../core/backend/twoStepVerification";
import { isAuditModeRequested } from "../../core/diagnostics/supportSwitches";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { quorviProductName, quorviProductTagline } from "../../core/rules/codes";
import { BUILD_ID } from "../../core/settings/buildInfo";
import { isChatIsolated } from "../../core/settings/edition";
import { startWebBuildWatcher } from "../../core/startup/webBuildWatcher";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { TwoStepVerificationDialog } from "../../ui/TwoStepVerificationDialog";
import { useAccessDialog } from "../access/accessDialog";
import { hasPendingGoogleRedirect, useGoogleRedirectResult } from "../access/googleRedirect";
import { chooseSignInMode, signInWithGoogle, startAuditMode, submitTotpCode } from "../access/googleSignIn";
import { describeSignInSettings } from "../access/signInSettings";
import { changeTotpChallenge, dropTotpChallenge, useSignIn } from "../access/signInState";
import { openInstallDialog, useInstallPlatform } from "../install/installation";
import { getInstallButtonLabel } from "../install/installPlatform";
import { GoogleMark } from "./GoogleMark";
import { StaffAccess } from "./StaffAccess";

/**
 * The constant assertion keeps the values as the literals "es" and "en"; without it they would
 * widen to any string.
 */
const LANGUAGES = [
  { value: "es", label: "Español" },
  { value: "en", label: "English" },
] as const;

/** What somebody sees who isn't signed in. */
export function SignInScreen() {
  const { language, setLanguage, translate } = useQuorviLanguage();
  const { signingIn, totpChallenge } = useSignIn();
  const isChat = isChatIsolated();
  const isStaffOpen = useAccessDialog(({ isOpen }) => isOpen);
  // Any of the three ends the idle state. Opening the staff dialog, for example, makes isStaffOpen
  // true, which stops the build watcher while a code is being typed.
  const isIdle = !signingIn && !totpChallenge && !isStaffOpen;
  // The hook is called on every render, as React requires, and the condition is passed in as a
  // flag. A pending redirect counts even when the mode chosen now isn't "redirect", so a sign-in
  // that left the page earlier can still be finished on return. The native Android application
  // takes no part in it.
  useGoogleRedirectResult(
    !isQuorviNativeAndroid() && (chooseSignInMode() === "redirect" || hasPendingGoogleRedirect()),
  );
  useNewestBuild(isIdle && !isChat && !isQuorviNativeAndroid());

  return (
    <main className="grid grow place-items-center p-4">
      <div className="flex w-full max-w-sm flex-col items-center gap-6 sm:rounded-sheet sm:border sm:border-line sm:bg-surface sm:p-8">
        <header className="flex flex-col items-center gap-3 text-center">
          <img
            src={isChat ? "/chat-icon-192-v5.png" : "/pwa-icon-192-v10.png"}
            alt={isChat ? "Quorvi Chat" : quorviProductName}
            width={72}
            height={72}
            className="rounded-sheet"
          />
          <div>
            <h1 className="font-bold text-title">{isChat ? "Quorvi Chat" : quorviProductName}</h1>
            <p className="text-muted">
              {isChat
                ? translate(
                    "Para instalar Quorvi Chat debes iniciar sesión. Luego podrás agregar la app a tu celular.",
                    "Sign in to install Quorvi Chat. You can then add the app to your device.",
                  )
                : quorviProductTagline}
            </p>
          </div>
        </header>
        <QuorviSegmentedControl
          aria-label={translate("Idioma", "Language")}
          value={language}
          onChange={setLanguage}
          options={LANGUAGES}
          className="w-full"
        />
        <div className="flex w-full flex-col gap-2">
          <QuorviPrimaryButton onClick={signInWithGoogle} loading={signingIn} disabled={signingIn} icon={GoogleMark}>
            {translate("Iniciar con Google", "Continue with Google")}
          </QuorviPrimaryButton>
          {!isChat && (
            <StaffAccess
              label={translate("Iniciar en cuenta creada", "Sign in to an existing store")}
              disabled={signingIn}
            />
          )}
          {isAuditModeRequested() && (
            <QuorviSecondaryButton onClick={startAuditMode} loading={signingIn} disabled={signingIn} icon={ShieldCheck}>
              {translate("Modo auditoría sin Google", "Audit mode without Google")}
            </QuorviSecondaryButton>
          )}
        </div>
        {isChat ? <SignInDiagnostics /> : <PrivacyLine />}
      </div>
      {!isChat && <InstallButton />}
      <SecondStep />
    </main>
  );
}

/** The second step of an account that has one, wherever its first step was taken. */
function SecondStep() {
  // Null means that no second step is asked for. The dialog stays mounted but closed then, and its
  // other values are undefined.
  const challenge = useSignIn(({ totpChallenge }) => totpChallenge);
  const submit = (event: FormEvent) => {
    // Stops the browser from sending the form itself, which would load the page anew and lose the
    // challenge.
    event.preventDefault();
    // The promise isn't needed here, as the dialog takes its busy flag and error from the shared
    // challenge.
    void submitTotpCode();
  };
  return (
    <TwoStepVerificationDialog
      isOpen={challenge !== null}
      code={challenge?.code}
      busy={challenge?.busy}
      error={challenge?.error}
      onCodeChange={(text) => changeTotpChallenge({ code: normalizeTotpCode(text), error: "" })}
      onSubmit={submit}
      onClose={dropTotpChallenge}
    />
  );
}

function PrivacyLine() {
  const { translate } = useQuorviLanguage();
  return (
    <p className="text-center text-muted text-small">
      {translate("Al continuar, puedes consultar nuestra", "By continuing, you can review our")}{" "}
      <a href="/privacidad" className="underline underline-offset-2">
        {translate("política de privacidad", "privacy policy")}
      </a>
      .
    </p>
  );
}

/** The chat edition has an address of its own, which Google must know too. */
function SignInDiagnostics() {
  const { translate } = useQuorviLanguage();
  // Put on the page as plain text, so the values in use can be compared with those registered at
  // Google when a sign-in is refused.
  const { host, authDomain, redirectUri, clientId } = describeSignInSettings();
  return (
    <details className="w-full text-muted text-small">
      <summary className="cursor-pointer py-2">{translate("Diagnóstico OAuth", "OAuth diagnostics")}</summary>
      <ul className="flex flex-col gap-1">
        <li>Host: {host}</li>
        <li>authDomain: {authDomain}</li>
        <li>
          {translate("redirect_uri esperado", "Expected redirect URI")}: {redirectUri}
        </li>
        <li>OAuth client ID: {clientId}</li>
      </ul>
    </details>
  );
}

function InstallButton() {
  const { language } = useQuorviLanguage();
  const platform = useInstallPlatform();
  // Nothing is left to offer once the application is installed. The check comes after both hooks,
  // so their order stays the same on every render.
  if (platform === "installed") return null;
  return (
    <QuorviSecondaryButton onClick={openInstallDialog} icon={Download} className="fixed right-4 bottom-4">
      {getInstallButtonLabel(platform, language)}
    </QuorviSecondaryButton>
  );
}

/** Changes to a newer build while nobody is doing anything on this page. */
function useNewestBuild(isIdle: boolean): void {
  useEffect(() => {
    // Without a build id there is nothing to compare a newer build with, so no watcher is started.
    if (!isIdle || !BUILD_ID) return;
    // Asked by the watcher at the moment it matters, so it reads the live state and not the values
    // of the render that started it. A user who is already known, a sign-in under way or a
    // redirect still to be handled each forbid the change.
    const canRefresh = () => !backendAuth.currentUser && !useSignIn.getState().signingIn && !hasPendingGoogleRedirect();
    // What the watcher returns becomes the effect's cleanup, which React runs when the page stops
    // being idle or goes away.
    return startWebBuildWatcher({ buildId: BUILD_ID, canRefresh });
  }, [isIdle]);
}
