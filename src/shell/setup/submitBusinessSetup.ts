import { type DocumentReference, getDocFromServer, setDoc, updateDoc } from "firebase/firestore";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { developerClientDoc, ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { accountDataClient } from "../../core/backend/backendClients";
import { getStoreMediaUploadErrorMessage, uploadStoreMediaValue } from "../../core/backend/storeMedia";
import { confirmStoreMediaOwner } from "../../core/backend/storeOwnership";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { generateShortId } from "../../core/rules/codes";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { withTimeout } from "../../core/runtime/timeLimits";
import { setStoreReadyNotice, showNotification } from "../services/notices";
import { mergeRowsIntoState } from "../state/collections";
import { type AuthUser, useSession } from "../state/session";
import {
  type BusinessAnswers,
  buildFirstStoreRecords,
  type FirstStoreIds,
  type FirstStoreRecords,
} from "./firstStoreRecords";

const LOGO_LIMIT_MS = 30_000;

/** Everybody can see a logo: the cloud takes none from who tries Quorvi without an account. */
const NAMELESS_LOGO = "Para guardar tu logo, entra con tu cuenta de Google.";

/** The ids of an attempt that hasn't been confirmed yet, by account. */
const startedSetups = new Map<string, FirstStoreIds>();

/**
 * Makes the account's first store. The cloud's function takes the same id twice for the same store, and the other records
 * are written whole: an attempt whose answer was lost is simply made again.
 */
export async function createFirstStore(authUser: AuthUser, answers: BusinessAnswers, logo: string): Promise<void> {
  const { uid } = authUser;
  const ids = startedSetups.get(uid) ?? { storeId: generateShortId(), ownerProfileId: generateShortId() };
  startedSetups.set(uid, ids);
  setAccountDataOwner(uid);
  const records = buildFirstStoreRecords(authUser, ids, answers);
  const store = await runWithBusyIndicator("Creando tienda...", () => writeFirstStore(uid, records));
  const logoProblem = logo && (authUser.isAnonymous ? NAMELESS_LOGO : await saveLogo(uid, store, logo));
  openFirstStore({ ...records, store });
  startedSetups.delete(uid);
  setStoreReadyNotice(true);
  if (logoProblem) showNotification(`Tienda creada. ${logoProblem}`, "warning");
  else showNotification("Tienda creada exitosamente");
}

async function writeFirstStore(
  uid: string,
  { store, user, profile, directory }: FirstStoreRecords,
): Promise<StoreRecord> {
  const stored = await accountDataClient.accountStoreCreate(store.id, store);
  const { id: profileId, ...profileRecord } = profile;
  await awaitCloudWrite(() =>
    Promise.all([
      setDoc(ownerDoc(uid, "users", uid), user),
      setDoc(developerClientDoc(uid), directory, { merge: true }),
      writeOnce(ownerDoc(uid, "profiles", profileId), profileRecord),
    ]),
  );
  return stored;
}

/** The owner may have changed the profile since the attempt that wrote it. */
async function writeOnce(reference: DocumentReference, record: object): Promise<void> {
  const existing = await getDocFromServer(reference);
  if (!existing.exists()) await setDoc(reference, record);
}

/** Why the logo isn't there yet; empty when it is. The store is made in any case. */
async function saveLogo(uid: string, store: StoreRecord, logo: string): Promise<string> {
  const fallback = "El logo no se pudo subir; puedes intentarlo luego desde Personalizacion.";
  try {
    const upload = async () =>
      uploadStoreMediaValue({ ...(await confirmStoreMediaOwner(store.id)), value: logo, kind: "logo" });
    const limitText = "La carga del logo tardo demasiado. Podras intentarlo luego desde Personalizacion.";
    const { value, asset } = await withTimeout(
      runWithBusyIndicator("Subiendo logo...", upload),
      LOGO_LIMIT_MS,
      limitText,
    );
    const change = { customLogo: value, customLogoAsset: asset ?? "" };
    await awaitCloudWrite(() => updateDoc(ownerDoc(uid, "stores", store.id), change));
    Object.assign(store, change);
    return "";
  } catch (error) {
    console.warn("Logo de la tienda:", error);
    return getStoreMediaUploadErrorMessage(error, fallback);
  }
}

function openFirstStore({ store, user, profile }: FirstStoreRecords): void {
  mergeRowsIntoState("stores", [store]);
  mergeRowsIntoState("users", [user]);
  mergeRowsIntoState("profiles", [profile]);
  useSession.setState({
    currentUserData: user,
    activeStoreId: store.id,
    selectedProfile: profile,
    trustedProfileId: profile.id,
    profileLockActive: false,
    isStarting: false,
    needsBusinessSetup: false,
    areProfilesKnown: true,
  });
}
