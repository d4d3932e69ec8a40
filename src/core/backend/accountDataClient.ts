import { drawRandomCharacters } from "../rules/codes";
import { withTimeout } from "../runtime/timeLimits";
import { type CallableClientSettings, type CallFunction, createFunctionCaller, createMethods } from "./callableClient";
import { buildDeletionError, getBackendErrorDetails, isUnauthenticatedCallableError } from "./cloudErrors";
import { ensureSecureAccountSession } from "./secureSession";

/** The cloud's functions that make and delete whole stores and accounts. */
const UNREACHABLE = "No se pudo conectar con Quorvi. Revisa la conexión e intenta de nuevo.";
const STORE_LIMIT_MS = 25_000;
const LONGEST_WAIT_MS = 15 * 60_000;

const callableNames = {
  deleteOwnAccountData: "deleteOwnAccountData",
  deleteOwnStoreData: "deleteOwnStoreData",
  developerInspectAccountDeletion: "developerInspectAccountDeletion",
  developerDeleteAccountData: "developerDeleteAccountData",
  developerListAccountTrash: "developerListAccountTrash",
  developerRestoreAccountTrash: "developerRestoreAccountTrash",
  accountStoreArchive: "accountStoreArchive",
  accountStoreReactivate: "accountStoreReactivate",
  accountStoreSetMembership: "accountStoreSetMembership",
  accountStoreAuthorizeSwitch: "accountStoreAuthorizeSwitch",
  accountProfileListDevices: "accountProfileListDevices",
  accountProfileKeepDevices: "accountProfileKeepDevices",
};

export function createAccountDataClient(settings: CallableClientSettings) {
  const callFunction = askUntilDone(createFunctionCaller(settings, { unreachable: UNREACHABLE }));
  return {
    ...createMethods(callableNames, callFunction),
    /** The record as the cloud keeps it, where it changed something. */
    async accountStoreCreate<Store extends object>(storeId: string, store: Store): Promise<Store> {
      const { storePayload } = await withTimeout(
        callFunction<{ storePayload?: Store }>("accountStoreCreate", { storeId, store }),
        STORE_LIMIT_MS,
        "La creación de la tienda tardo demasiado. Revisa la conexión e intenta de nuevo.",
      );
      return storePayload ?? store;
    },
  };
}

/** Years of sales take the cloud longer than one answer may: it says that it isn't done, and goes on with the next request. */
const askUntilDone =
  (callFunction: CallFunction): CallFunction =>
  async (name, payload) => {
    const latest = Date.now() + LONGEST_WAIT_MS;
    for (;;) {
      try {
        return await callFunction(name, payload);
      } catch (error) {
        if (getBackendErrorDetails(error).goesOn !== true || Date.now() > latest) throw error;
      }
    }
  };

/** An id for one attempt to delete: however often it is sent, the cloud deletes once. */
export function createDeletionRequestId(kind: "account-delete" | "store-delete" | "developer-account-delete"): string {
  return `${kind}-${Date.now()}-${drawRandomCharacters(8)}`;
}

/** The function that deletes, and the name that its errors carry. */
interface DeletionPlace {
  scope: string;
  functionName: string;
}

/** Deletes for the person who is really signed in. A session that the cloud refuses is renewed once. */
export async function runGuardedDeletion<Answer extends { status?: string }>(
  accountUid: string,
  { scope, functionName }: DeletionPlace,
  requestDeletion: () => Promise<Answer>,
): Promise<Answer> {
  await ensureSecureAccountSession(accountUid);
  const answer = await requestDeletion().catch(async (error: unknown) => {
    if (!isUnauthenticatedCallableError(error)) throw error;
    await ensureSecureAccountSession(accountUid);
    return requestDeletion();
  });
  if (answer.status !== "completed") {
    throw buildDeletionError(scope, functionName, new Error("Respuesta de borrado incompleta."));
  }
  return answer;
}
