/*
 * Creates, renames, archives and reactivates the stores of an account and tells the person how
 * each attempt ended. The actions share the caller's services: `getStores` supplies the current
 * list, and `onStoreSaved` gets a changed record only after the cloud has answered. Helpers
 * further down do the writing and throw when they can't finish. The action that called them
 * catches the error, shows its message or a general one, and leaves the list as it was. Creating
 * and renaming also refresh the store's directory entry, but their result doesn't wait for it.
 */
import { accountDoc } from "../../core/backend/accountPaths";
import { accountDataClient } from "../../core/backend/backendClients";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { findOwnDirectoryEntry, openDirectoryEntry } from "../../core/backend/directoryEntry";
import { runNonCriticalWrite } from "../../core/backend/nonCriticalWrites";
import { updateNow } from "../../core/backend/writeNow";
import { isDeviceOnline } from "../../core/native/deviceNetwork";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { capitalizeWords, toText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { findStoreWithSameName, normalizeStoreSlug } from "../../core/settings/storeAddresses";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import { findNewAddress, getPublicAddress, type RepublishCatalog } from "../settings/publicChanges";
import { buildNewStore } from "./newStoreRecord";
import type { NewStoreDraft } from "./storesDraft";

interface StoreServices {
  /** Returns all stores of the account. */
  getStores(): readonly StoreRecord[];
  getActiveStoreId(): string;
  /** Adds a store to the list or updates the one with its id. */
  onStoreSaved(store: StoreRecord): void;
  onActiveStoreChange(storeId: string): void;
  /**
   * Answers with `published` and sometimes a `reason`. `saveName` decides by these two whether it
   * still has to write the name itself.
   */
  republishCatalog: RepublishCatalog;
  showNotification: ShowNotification;
  setConfirmDialog(request: ConfirmRequest): void;
}

const NAME_TAKEN =
  "Ya existe una tienda con ese nombre. Usa uno diferente para evitar conflictos en catalogo y formularios.";

/**
 * Thrown as an error without a code, so `readMessage` lets the text through to the person.
 */
const INVENTORY_LOADING =
  "Espera a que termine de cargar el inventario antes de cambiar el nombre y los enlaces publicos.";

/** Creates the actions for an account's stores. Those that delete a store permanently are in `deletion`. */
export function createStoreActions(services: StoreServices) {
  const { getStores, onStoreSaved, showNotification } = services;

  // The fallback appears when `readMessage` returns an empty text, as it does for errors of the
  // cloud's storage.
  const tellFailure = (error: unknown, fallback: string) => {
    showNotification(readMessage(error) || fallback, "error");
  };

  /** Resolves to null when the store wasn't created. The person can then correct the fields or try again. */
  const createBranchStore = async (draft: NewStoreDraft): Promise<StoreRecord | null> => {
    // Fields with nothing but spaces count as empty. The draft itself goes on untrimmed, because
    // `buildNewStore` trims it.
    if (!draft.name.trim() || !draft.address.trim()) {
      showNotification("Nombre y direccion son obligatorios", "error");
      return null;
    }
    if (findStoreWithSameName(getStores(), draft.name, draft.id)) {
      showNotification(NAME_TAKEN, "error");
      return null;
    }
    try {
      const store = await runWithBusyIndicator("Creando tienda...", () => makeStore(draft));
      // The store joins the list first, because `noteInDirectory` looks it up there by its id.
      onStoreSaved(store);
      noteInDirectory(services, store.id);
      showNotification("Tienda creada");
      return store;
    } catch (error) {
      tellFailure(error, "No se pudo crear la tienda");
      return null;
    }
  };

  /** Resolves to true when the store has the name, even if it already had it before. */
  const renameStore = async (store: StoreRecord, typedName: string): Promise<boolean> => {
    const name = capitalizeWords(typedName.trim());
    // Ends as a message or as a falsy value. The empty name is tested first, so a name of three
    // spaces gets its own message and is never compared with other stores.
    const problem = !name
      ? "El nombre de la tienda no puede estar vacío."
      : findStoreWithSameName(getStores(), name, store.id) && NAME_TAKEN;
    if (problem) {
      showNotification(problem, "error");
      return false;
    }
    // The stored name is capitalized in the same way before the comparison, so capitals that this
    // evens out aren't a change. An unchanged name still goes on when `findNewAddress` finds
    // another address for it, so the address can follow the name.
    if (name === capitalizeWords(store.name) && !findNewAddress(store, name)) {
      showNotification("El nombre de la tienda ya esta actualizado");
      return true;
    }
    try {
      const isPublished = await saveName(store, name, services);
      noteInDirectory(services, store.id);
      showNotification(
        isPublished
          ? "Nombre actualizado. Catalogo, productos y formulario republicados."
          : "Nombre de tienda actualizado",
      );
      return true;
    } catch (error) {
      tellFailure(error, "No se pudo actualizar el nombre de la tienda");
      return false;
    }
  };

  // Only opens the question. The cloud is called when the person confirms, and `restaurantMode`
  // changes nothing but the title.
  const archiveStore = (store: StoreRecord, restaurantMode = false) => {
    const archive = async () => {
      try {
        const { store: change = {}, nextStoreId = "" } = await runWithBusyIndicator("Archivando tienda...", () =>
          accountDataClient.accountStoreArchive<StatusAnswer>({ storeId: store.id }),
        );
        // Asked before the list changes, so that nothing the caller does while saving can
        // influence the answer.
        const wasOpen = services.getActiveStoreId() === store.id;
        // Fields missing from the answer keep their present values. The id comes last, so the
        // answer can't turn this record into another store's.
        onStoreSaved({ ...store, ...change, id: store.id });
        // Without a next store in the answer, or when another store is open, the person stays
        // where they are.
        if (wasOpen && nextStoreId) services.onActiveStoreChange(nextStoreId);
        showNotification("Tienda archivada. Sus datos se conservaron en solo lectura.");
      } catch (error) {
        tellFailure(error, "No se pudo archivar la tienda");
      }
    };
    services.setConfirmDialog({
      title: restaurantMode ? "Archivar sede" : "Archivar tienda",
      msg: `${store.name || "Esta tienda"} conservara todos sus datos, dejara de contar como tienda activa y quedara en solo lectura hasta que la reactives.`,
      action: archive,
    });
  };

  // Needs no confirmation, and leaves the active store as it is.
  const reactivateStore = async (store: StoreRecord) => {
    try {
      const { store: change = {} } = await runWithBusyIndicator("Reactivando tienda...", () =>
        accountDataClient.accountStoreReactivate<StatusAnswer>({ storeId: store.id }),
      );
      onStoreSaved({ ...store, ...change, id: store.id });
      showNotification("Tienda reactivada");
    } catch (error) {
      tellFailure(error, "No se pudo reactivar la tienda");
    }
  };

  return { createBranchStore, renameStore, archiveStore, reactivateStore };
}

export type StoreActions = ReturnType<typeof createStoreActions>;

/**
 * Returns messages from the application and from the cloud's functions. Those of the cloud's storage are left out,
 * because they are in English and meant for programs.
 */
function readMessage(error: unknown): string {
  // An error with code "functions/internal" shows its own message, and so does one without a code,
  // such as those thrown in `saveName`. One with code "permission-denied" gives an empty text.
  const { code, message } = toFields(error);
  return !code || toText(code).startsWith("functions/") ? toText(message) : "";
}

/**
 * Both fields can be absent, so the callers fill in an empty change and an empty id.
 */
interface StatusAnswer {
  store?: Fields;
  nextStoreId?: string;
}

async function makeStore(draft: NewStoreDraft): Promise<StoreRecord> {
  const record = buildNewStore(draft);
  // The id comes from the draft and stays the same in a repeated attempt, so the answer can be a
  // record that was created earlier.
  const stored = await accountDataClient.accountStoreCreate(record.id, record);
  const { name, address, countryCode, countryName } = record;
  // Taken from the built record rather than the draft, because the name and address are trimmed
  // there. Comparing the raw text would find differences that don't exist.
  const typed = { name, address, countryCode, countryName };
  // An earlier attempt may have created the store although its answer was lost. It contains what was typed then.
  const isOlder = Object.entries(typed).some(([field, value]) => stored[field] !== value);
  if (!isOlder) return { ...stored, id: record.id };
  // If the first attempt stored the address "Calle 1" and the person then typed "Calle 2", the
  // addresses differ and these four fields are written again. The rest, such as `createdAt`, stays
  // as stored.
  await updateNow(accountDoc("stores", record.id), typed);
  return { ...stored, ...typed, id: record.id };
}

/**
 * Saves the name. Resolves to true when buyers find the catalog under the new address, which changes only together with
 * the catalog.
 */
async function saveName(store: StoreRecord, name: string, services: StoreServices): Promise<boolean> {
  const { republishCatalog, onStoreSaved } = services;
  let publicSlug = normalizeStoreSlug(name);
  if (store.catalogEnabled === true && findNewAddress(store, name)) {
    // Checked before publishing begins, so without a connection neither the name nor the address
    // changes.
    if (!isDeviceOnline()) throw new Error("Sin conexión a internet.");
    const { published = false, reason } = await republishCatalog(store.id, { name, publicSlug });
    // Stops before the write below, so the old name remains until the person tries again.
    if (reason === "inventory_loading") throw new Error(INVENTORY_LOADING);
    // The name and address went along to `republishCatalog`, so nothing more is written here.
    if (published) return true;
    // A blocked catalog keeps its present public address, while the store still gets its new name.
    if (reason === "catalog_blocked") publicSlug = getPublicAddress(store);
  }
  const saved = { name, publicSlug, updatedAt: getCloudTime() };
  await updateNow(accountDoc("stores", store.id), saved);
  onStoreSaved({ ...store, ...saved });
  // Tells `renameStore` to report only the new name and no republished catalog.
  return false;
}

/** Updates the directory in which Quorvi's staff find a store, after it was created or renamed. */
function noteInDirectory({ getStores }: StoreServices, storeId: string): void {
  const entry = findOwnDirectoryEntry();
  if (!entry) return;
  // Copies the record as the list holds it at this moment, with a fresh time of change.
  const changed = { ...getStores().find(({ id }) => id === storeId), updatedAt: getCloudTime() };
  // Nobody awaits this write, so the store counts as created or renamed whatever becomes of it.
  runNonCriticalWrite("store summary", () =>
    runCloudTransaction(entry.firestore, async (transaction) => {
      // The entry names the account's main store. Only a change to that one also passes on a
      // `storeName`.
      const { noteStores, mainStoreId } = await openDirectoryEntry(transaction, entry);
      noteStores([changed, ...getStores()], mainStoreId === storeId ? { storeName: changed.name } : {});
    }),
  );
}
