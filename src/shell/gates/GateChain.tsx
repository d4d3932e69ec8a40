/*
 * Turns the current gate into what is on the page: a loading screen, a screen that asks for
 * something, a notice, or the store itself. GateChain takes the gate from useGate and first looks
 * for a waiting label; without one it draws the store for "open" and hands every other gate to
 * GateScreen. GateScreen picks a full screen where the gate has one and otherwise falls back to
 * GateNotice, which reads its words from NOTICES. Buttons on the notices don't navigate: they
 * change the session, reload the page or call an action, and a new gate follows from the new
 * state.
 */
import { type LucideIcon, Store, TriangleAlert, WifiOff } from "lucide-react";
import { lazy, type ReactNode, Suspense, useEffect } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { noteFirstScreen } from "../../core/runtime/idlePage";
import { isChatIsolated } from "../../core/settings/edition";
import { noteBuildStart } from "../../core/startup/buildStart";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { LoadingScreen } from "../../ui/LoadingScreen";
import { disconnectDevice } from "../actions/disconnectDevice";
import { StrandedChangesStrip } from "../layout/StrandedChangesStrip";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { useAppUpdate } from "../updates/appUpdateState";
import type { Gate } from "./chooseGate";
import { NoticeScreen } from "./NoticeScreen";
import { SignInScreen } from "./SignInScreen";
import { useGate } from "./useGate";

/**
 * The code of these is fetched when they are first drawn, and the Suspense in GateChain covers the
 * wait. React's lazy needs a default export from each module. SignInScreen and NoticeScreen are
 * plain imports and appear without that wait.
 */
const ArchivedStoreScreen = lazy(() => import("./ArchivedStoreScreen"));
const BusinessSetupForm = lazy(() => import("./BusinessSetupForm"));
const BusinessTypeStep = lazy(() => import("./BusinessTypeStep"));
const OtherStoreButtons = lazy(() => import("./OtherStoreButtons"));
const ProfileLockScreen = lazy(() => import("../profiles/ProfileLockScreen"));
const ProfileInviteAccessPage = lazy(() => import("../profiles/ProfileInviteAccessPage"));

/** Shows one screen at a time, until nothing stands before the store. */
export function GateChain({ children }: { children: ReactNode }) {
  const gate = useGate();
  const { translate } = useQuorviLanguage();
  const waitingLabels = useWaitingLabels();
  // Shown while a screen's code is being fetched, which is a different wait from the gates that
  // have a label in useWaitingLabels.
  const loadingLabel =
    gate === "business-type"
      ? translate("Preparando opciones para tu negocio...", "Preparing options for your business...")
      : translate("Cargando Quorvi...", "Loading Quorvi...");
  const isApplyingUpdate = useAppUpdate(({ isApplying }) => isApplying);
  // An update being applied goes before every gate, even "open". For the rest, a gate without a
  // label gives undefined and falls through to the screens below.
  const waiting = isApplyingUpdate ? "Actualizando Quorvi" : waitingLabels[gate];
  // Returning here takes the whole tree below off the page, the store included. When the wait is
  // over, the store or the gate's screen mounts afresh and its local state starts again.
  if (waiting) return <LoadingScreen label={waiting} isChat={isChatIsolated()} />;
  // The strip stands outside the Suspense, so it stays in place while the code of a screen or of
  // the store is still loading.
  return (
    <>
      <StrandedChangesStrip isStoreOpen={gate === "open"} />
      <Suspense fallback={<LoadingScreen label={loadingLabel} isChat={isChatIsolated()} />}>
        {gate === "open" ? children : <GateScreen gate={gate} />}
        {gate === "open" && <StoreOpenNote />}
      </Suspense>
    </>
  );
}

/** Mounts together with the store, once that one's code is there and has drawn it. */
function StoreOpenNote() {
  // As a sibling of the store inside the same Suspense, this effect is held back by React until
  // nothing in there is suspended on first showing. Placed outside, it would run while the loading
  // screen is still up. The empty list makes it run once per mount.
  useEffect(noteBuildStart, []);
  return null;
}

/** The gates that end by themselves. */
function useWaitingLabels(): Partial<Record<Gate, string>> {
  // A key in this table decides that a gate is a wait: GateChain looks here before it considers
  // any screen. Adding a label for a gate such as "sign-in" would therefore hide its screen behind
  // the loading screen.
  const { translate } = useQuorviLanguage();
  const isChat = isChatIsolated();
  return {
    authenticating: isChat
      ? translate("Abriendo Quorvi Chat...", "Opening Quorvi Chat...")
      : translate("Cargando Quorvi...", "Loading Quorvi..."),
    preparing: isChat
      ? translate("Preparando tus chats...", "Preparing your chats...")
      : translate("Preparando tu tienda...", "Preparing your store..."),
    syncing: isChat
      ? translate("Sincronizando conversaciones...", "Syncing conversations...")
      : translate("Sincronizando datos...", "Syncing data..."),
    "restoring-invite": translate("Restaurando dispositivo autorizado...", "Restoring authorized device..."),
    "redeeming-access": translate("Preparando ingreso seguro...", "Preparing secure access..."),
  };
}

function GateScreen({ gate }: { gate: Gate }) {
  // Going from one screen's gate straight to another keeps this component mounted, so the note
  // isn't repeated. It is made again after a waiting gate or the open store has come in between.
  useEffect(noteFirstScreen, []);
  switch (gate) {
    case "sign-in":
      return <SignInScreen />;
    case "business-setup":
      return <BusinessSetupForm />;
    case "business-type":
      return <BusinessTypeStep />;
    case "profile-lock":
      return <ProfileLockScreen />;
    case "archived-store":
      return <ArchivedStoreScreen />;
    case "invite":
      return <ProfileInviteAccessPage />;
    // Takes the gates that have no component of their own, such as "no-store" or "boot-error". A
    // new gate without a case lands here too and needs an entry in NOTICES to show anything.
    default:
      return <GateNotice gate={gate} />;
  }
}

/**
 * The order matters, because GateNotice spreads the pair into translate, which takes the Spanish
 * text first.
 */
type Text = [spanish: string, english: string];

/**
 * Kept as pairs of plain texts because translate comes from a hook and can't be called out here.
 * An entry without an icon, like "boot-error", gets the application's own picture from
 * NoticeScreen.
 */
const NOTICES: Partial<Record<Gate, { icon?: LucideIcon; title: Text; text: Text }>> = {
  "offline-without-data": {
    icon: WifiOff,
    title: ["Sin conexión", "Offline"],
    text: [
      "No encontramos datos locales suficientes para abrir tu tienda sin internet. Conéctate una vez para cargar Quorvi y dejarlo listo para uso offline.",
      "There is not enough local data to open your store without internet. Connect once to load Quorvi and prepare it for offline use.",
    ],
  },
  "offline-before-setup": {
    icon: WifiOff,
    title: ["Sin datos locales", "No local data"],
    text: [
      "Quorvi no pudo confirmar una tienda guardada en este dispositivo. Conéctate una vez para cargar tu negocio y dejarlo listo para abrir sin conexión.",
      "Quorvi could not find a saved store on this device. Connect once to load your business and prepare it for offline use.",
    ],
  },
  "boot-error": {
    title: ["No pudimos confirmar tu tienda", "We could not confirm your store"],
    text: [
      "La lectura segura de tu cuenta no terminó correctamente. No se creó ninguna tienda nueva.",
      "Your account could not be loaded securely. No new store was created.",
    ],
  },
  "account-pending": {
    icon: TriangleAlert,
    title: ["Preparando tu cuenta", "Preparing your account"],
    text: [
      "Detectamos un registro antiguo sin tienda activa. Puedes configurar tu tienda para entrar como administrador matriz de esta cuenta.",
      "We found an older account without an active store. Set up your store to continue as the account owner.",
    ],
  },
  "no-store": {
    icon: Store,
    title: ["Sin tienda vinculada", "No store linked"],
    text: [
      "Tu usuario existe, pero no tiene una tienda activa asignada. Cierra sesión y entra con el administrador principal o crea una tienda nueva.",
      "Your user account exists, but it is not assigned to an active store. Sign out and use the account owner’s login, or create a new store.",
    ],
  },
  "business-type-missing": {
    icon: Store,
    title: ["Falta preparar esta tienda", "This store needs to be set up"],
    text: [
      "El administrador principal debe elegir el tipo de negocio antes de usar Quorvi.",
      "The account owner must choose the business type before using Quorvi.",
    ],
  },
};

/**
 * Notices that offer a way out of the account. The offline ones and "boot-error" are left out, so
 * they show no sign-out button.
 */
const SIGNED_IN: Gate[] = ["account-pending", "no-store", "business-type-missing"];

function GateNotice({ gate }: { gate: Gate }) {
  const { translate } = useQuorviLanguage();
  // Without a user record the comparison is with undefined and gives false, so the button for a
  // new store stays hidden.
  const isOwner = useSession(({ currentUserData }) => currentUserData?.role === "master");
  const storeId = useSession(getActiveStoreId);
  const notice = NOTICES[gate];
  // The table is partial, so a gate without an entry draws nothing instead of failing on
  // notice.title.
  if (!notice) return null;
  // Both fields change in one call, so no gate is worked out from a half-changed session. The
  // unfinished record has to go as well: the table in chooseGate.test.ts expects "account-pending"
  // for a record whose role is "pending", and "business-setup" once there is no record and no
  // store but a set-up is needed.
  const setUp = () => useSession.setState({ currentUserData: null, needsBusinessSetup: true });
  return (
    <NoticeScreen icon={notice.icon} title={translate(...notice.title)} text={translate(...notice.text)}>
      {gate === "boot-error" && (
        <QuorviPrimaryButton onClick={() => window.location.reload()}>
          {translate("Reintentar", "Try again")}
        </QuorviPrimaryButton>
      )}
      {gate === "account-pending" && (
        <QuorviPrimaryButton onClick={setUp}>{translate("Configurar tienda", "Set up store")}</QuorviPrimaryButton>
      )}
      {gate === "no-store" && isOwner && (
        <QuorviPrimaryButton onClick={() => useSession.setState({ needsBusinessSetup: true })}>
          {translate("Crear tienda nueva", "Create new store")}
        </QuorviPrimaryButton>
      )}
      {gate === "no-store" && (
        // Quorvi's people can bring a deleted store back, and a new one would stand in its way.
        <QuorviSecondaryButton onClick={() => window.location.reload()}>
          {translate("Buscar mi tienda de nuevo", "Look for my store again")}
        </QuorviSecondaryButton>
      )}
      {gate === "business-type-missing" && <OtherStoreButtons storeId={storeId} />}
      {SIGNED_IN.includes(gate) && (
        <QuorviSecondaryButton onClick={disconnectDevice}>{translate("Salir", "Sign out")}</QuorviSecondaryButton>
      )}
    </NoticeScreen>
  );
}
