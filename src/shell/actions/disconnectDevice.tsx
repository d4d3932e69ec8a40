/*
 * Leaving has two halves. The first reads what is still waiting and opens a question, and changes
 * nothing on the device. The second runs only after the confirmation, and its order matters: what
 * needs the signed-in account comes before the sign-out, and the saved start state is cleared at
 * the end.
 */
import { signOut } from "firebase/auth";
import { backendAuth } from "../../core/backend/backendAuth";
import { readLanguagePreference } from "../../core/preferences/language";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { withTimeout } from "../../core/runtime/timeLimits";
import { clearLocalBootState } from "../../local-first/localBootState";
import { clearProfileInviteSession } from "../access/profileInviteSession";
import { setConfirmDialog } from "../services/notices";
import { useInvite } from "../state/invite";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";
import { listWaitingTitles, readStrandedChanges } from "../sync/useStrandedChanges";

/**
 * Two seconds, so that a slow database can't keep somebody from signing out.
 */
const READ_LIMIT_MS = 2_000;
const NAMED_CHANGES = 20;

/**
 * Signs the device out and forgets what would open the store by itself. What the cloud doesn't have yet stays on it, and
 * whoever leaves hears of that first.
 */
export async function disconnectDevice(): Promise<void> {
  // Read anew for each question. The same translate function goes to the reading below, so that
  // its sentence matches the dialog's language.
  const isEnglish = readLanguagePreference() === "en";
  const translate = (spanishText: string, englishText: string) => (isEnglish ? englishText : spanishText);
  const question = translate(
    "¿Estás seguro que deseas desconectar este dispositivo completamente?",
    "Are you sure you want to disconnect this device completely?",
  );
  const warning = translate(
    "No hay conexión: aquí no podrás volver a abrir la tienda hasta que regrese internet.",
    "You are offline: the store can’t be opened here again until the internet is back.",
  );
  // Both readings start together and share one time limit. If either fails, neither result is
  // used.
  const reading = Promise.all([
    readStrandedChanges({ openId: "", otherIds: [] }, translate),
    listWaitingTitles(NAMED_CHANGES),
  ]);
  const unread = translate(
    "No se pudo leer qué falta por subir a la nube.",
    "This device could not tell what the cloud doesn’t have yet.",
  );
  // A timeout and a failed reading end alike: the box says that it couldn't be read and lists no
  // titles. An empty text, on the other hand, means that nothing waits, and the box is left out.
  const [waiting, titles] = await withTimeout(reading, READ_LIMIT_MS).catch((): [string, string[]] => [unread, []]);
  setConfirmDialog({
    title: translate("Cerrar Sesión General", "Sign out of this device"),
    msg: (
      <div className="flex flex-col gap-3">
        <p>{useSession.getState().isOnline ? question : `${question} ${warning}`}</p>
        {waiting && (
          <div className="max-h-56 overflow-y-auto rounded-control bg-warn-ground px-3 py-2 text-left text-warn">
            <p>{waiting}</p>
            <ul className="list-inside list-disc">
              {titles.map((title) => (
                <li key={title}>{title}</li>
              ))}
            </ul>
          </div>
        )}
      </div>
    ),
    action: () => runWithBusyIndicator("Saliendo", leave),
  });
}

async function leave(): Promise<void> {
  // Taken before the sign-out and the reset, because the start state is cleared by this id at the
  // very end.
  const uid = useSession.getState().authUser?.uid ?? "";
  // This has to happen while the cloud still knows who is leaving. A device that has registered has this code loaded.
  await import("../notifications/deviceRegistration").then(
    ({ signDeviceOutOfPush }) => signDeviceOutOfPush(),
    () => {},
  );
  // Reached even if the notification code couldn't be loaded. The invitation is dropped from
  // storage and from the state together, so that neither brings back the other.
  clearProfileInviteSession();
  useInvite.setState({ inviteId: "", session: null });
  // If this fails, the account's state and the saved start state are left as they are.
  await signOut(backendAuth);
  resetAccount();
  // Last, so that nothing saves it again.
  await clearLocalBootState(uid).catch(() => {});
}
