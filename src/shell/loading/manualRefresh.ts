/*
 * Brings a store's lists from the cloud to the device, either as a refresh that somebody asks for
 * or to fill a device that holds little. Both ways read the critical records, then one list after
 * the other, and add up the local summaries last. Each of these steps turns its error into an
 * entry of `failures`, so the next one still runs and the end is "partial". Progress goes to
 * useManualRefresh or useCloudRecovery, whose running flags are looked at before a run begins.
 * Notices and state changes are bound to the account that started the run.
 */
import {
  getCollectionRemovalLabel,
  type SyncedCollection,
  syncedCollections,
} from "../../core/backend/collectionSettings";
import { trackLocalFirstRefresh } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { writeStored } from "../../core/runtime/deviceStorage";
import { buildManualRefreshPlan, markManualRefreshStale } from "../../local-first/refreshPlan";
import { shopLabels } from "../layout/tabEntries";
import { showNotification } from "../services/notices";
import {
  type CloudRecoveryState,
  type ManualRefreshState,
  type RefreshFailure,
  useCloudRecovery,
  useManualRefresh,
} from "../state/dataRefresh";
import { noteImportChange } from "../state/importChanges";
import { useOpenStore } from "../state/openStore";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { useSyncStatus } from "../state/syncStatus";
import { withSettledOutbox } from "../sync/outboxSync";
import { refreshCriticalRecords } from "./criticalRecords";
import { refreshLocalSummaries } from "./localSummaries";
import { type RemoteDeletionReport, refreshCollectionManually } from "./refreshCollections";
import { countRemoved, describeRemovals } from "./removals";

/** "running" where somebody else has begun it. */
export type RefreshStatus = "skipped" | "offline" | "running" | "success" | "partial" | "failed";

/**
 * The failures are empty unless the status is "partial" or "failed". A failed run has one entry,
 * under the module "global".
 */
interface RefreshResult {
  status: RefreshStatus;
  failures: RefreshFailure[];
  /** One report for each list of which the cloud no longer has some records. */
  remoteDeletionReports: RemoteDeletionReport[];
}

/**
 * For a run that ended without reading anything. The failed run takes it too and puts its own
 * failures over the empty ones.
 */
const endedAs = (status: RefreshStatus): RefreshResult => ({ status, failures: [], remoteDeletionReports: [] });

/**
 * Brings all that the device holds of the open store up to date, for a person who asks for it:
 *
 *   what waits here goes up ──> the copies count as old ──> people and rights ──> one list after the other
 *
 * A list that can't be read keeps its copy, and the others are read all the same.
 */
export async function refreshLocalData({ reason = "manual", notify = true } = {}): Promise<RefreshResult> {
  // Wrapped before the first pause, so it belongs to the account that asked. Without `notify` only
  // the notices go: the progress state is still written.
  const tell = forThisAccount(notify ? showNotification : () => {});
  const session = useSession.getState();
  const storeId = getActiveStoreId(session);
  const count = (status: string) => trackLocalFirstRefresh({ storeId, reason, status });
  if (!storeId) {
    tell("No hay tienda activa para actualizar datos.", "error");
    return endedAs("skipped");
  }
  if (!session.isOnline) {
    count("offline");
    tell("Sin conexion. Tus datos locales siguen disponibles.", "error");
    return endedAs("offline");
  }
  // Nothing is awaited between this check and the line that sets the flag, so two calls can't both
  // get past it.
  if (useManualRefresh.getState().running) return endedAs("running");

  const show = forThisAccount((change: Partial<ManualRefreshState>) => useManualRefresh.setState(change));
  show({ running: true, step: "Preparando actualizacion", lastResult: "", failures: [] });
  count("started");
  try {
    const result = await refreshStore(storeId, reason, (step) => show({ step }));
    // Clears the running flag and the step, so the page is free again before the notice appears.
    show(describeEnd(result));
    count(result.status);
    // The type follows the failures, not the text: a run that removed records and missed a list
    // shows the removals as a warning.
    tell(describeRefresh(result), result.failures.length ? "warning" : "success");
    return result;
  } catch (error) {
    // Failing lists don't lead here, as tryStep catches them. What does is an error outside of it,
    // for instance while the copies are marked as old.
    console.warn("The store's data could not be refreshed:", error);
    const failures = [{ module: "global", message: describeError(error) }];
    // describeEnd calls any failure "partial", so "failed" has to come after the spread to replace
    // it.
    show({ ...describeEnd({ failures }), lastResult: "failed" });
    count("failed");
    tell("No se pudo completar la actualizacion. Tus datos locales siguen intactos.", "error");
    return { ...endedAs("failed"), failures };
  }
}

async function refreshStore(storeId: string, reason: string, tellStep: (step: string) => void): Promise<RefreshResult> {
  const plan = buildManualRefreshPlan({ storeId, reason });
  // Local changes go up before anything is read, and the step is only shown when some are waiting.
  if (useSyncStatus.getState().pendingCount > 0) {
    tellStep("Subiendo pendientes locales");
    // Changes that the cloud doesn't accept now stay here.
    await withSettledOutbox(storeId, async () => {}).catch(() => {});
  }
  tellStep("Buscando lo que cambió");
  // Comes before the readings, which are to find the copies old. It isn't wrapped in tryStep: an
  // error here ends the whole refresh as failed.
  await markManualRefreshStale(plan);
  tellStep("Tienda y permisos");
  const failures = await tryStep("critical-boot", () => refreshCriticalRecords(storeId));
  const lists = await refreshLists(storeId, plan.collections, { detectRemoteDeletions: true, tellStep });
  tellStep("Reconstruyendo resumen local");
  // Last, because the sums are made from what the lists have just brought.
  const unsummed = await addUpStore(storeId, reason);
  return endRefresh([...failures, ...lists.failures, ...unsummed], lists.remoteDeletionReports);
}

/**
 * Fills a device that holds nothing of the open store, or little. It only adds: nothing is sent before, and nothing here
 * counts as old. Null when there was nothing to do, or it failed altogether.
 */
export async function recoverFromCloud({ reason = "cache-empty-auto", notify = false } = {}) {
  const tell = forThisAccount(notify ? showNotification : () => {});
  const session = useSession.getState();
  const storeId = getActiveStoreId(session);
  if (!storeId) tell("No hay tienda activa para recuperar datos.", "error");
  else if (!session.isOnline) tell("Conectate a internet para recuperar datos desde la nube.", "error");
  if (!storeId || !session.isOnline) return null;
  // Gives way to a run already under way, and says nothing about it even with `notify`.
  if (useCloudRecovery.getState().running || useManualRefresh.getState().running) return null;

  // Only the names of the lists are taken from the plan. It isn't handed to markManualRefreshStale
  // as in a refresh.
  const { collections } = buildManualRefreshPlan({ storeId, reason });
  const count = (status: string) => trackLocalFirstRefresh({ storeId, reason, module: "cloud-recovery", status });
  const show = forThisAccount((change: Partial<CloudRecoveryState>) => useCloudRecovery.setState(change));
  show({ running: true, reason, modules: collections, lastResult: "", failures: [] });
  count("started");
  try {
    const failures = await tryStep("critical-boot", () => refreshCriticalRecords(storeId));
    // Without detectRemoteDeletions, which is why the result below is built with no deletion
    // reports.
    const lists = await refreshLists(storeId, collections);
    const unsummed = await addUpStore(storeId, reason);
    const end = describeEnd(endRefresh([...failures, ...lists.failures, ...unsummed], []));
    show(end);
    // Written after a partial recovery too, but not after a failed one. The user comes from the
    // session read at the start, so the time is kept under the account that began, even if another
    // has signed in since.
    writeStored(getRecoveryKey(session.authUser?.uid ?? "", storeId), end.lastAt);
    count(end.lastResult);
    if (end.failures.length) tell("Recuperacion cloud parcial. Revisa el centro de sincronizacion.", "warning");
    else tell("Datos recuperados desde la nube sin tocar datos remotos.");
    return { lastResult: end.lastResult, failures: end.failures, collections };
  } catch (error) {
    const failures = [{ module: "global", message: describeError(error) }];
    show({ ...describeEnd({ failures }), lastResult: "failed" });
    count("failed");
    tell("No se pudo recuperar datos desde la nube. Tus datos remotos no fueron borrados.", "error");
    return null;
  }
}

/** When this device was last filled. */
export const getRecoveryKey = (uid: string, storeId: string) => `quorvi-cloud-recovery-at:${uid || "anon"}:${storeId}`;

interface ListOptions {
  detectRemoteDeletions?: boolean;
  tellStep?: (step: string) => void;
}

/** One list after the other: a slow line brings each of them sooner than all at once. */
export async function refreshLists(
  storeId: string,
  names: readonly string[],
  { detectRemoteDeletions, tellStep }: ListOptions = {},
): Promise<Pick<RefreshResult, "failures" | "remoteDeletionReports">> {
  const failures: RefreshFailure[] = [];
  const remoteDeletionReports: RemoteDeletionReport[] = [];
  // Names that aren't lists known here are skipped without a failure, and the others keep the
  // order they were given in.
  for (const name of names.filter(isListed)) {
    tellStep?.(getStepLabel(name));
    failures.push(
      ...(await tryStep(name, async () => {
        if (name === "imports") return readImports();
        const { remoteDeletionReport } = await refreshCollectionManually(name, storeId, { detectRemoteDeletions });
        // Reached only when the reading succeeded, so a list that failed adds a failure and no
        // report.
        if (remoteDeletionReport) remoteDeletionReports.push(remoteDeletionReport);
      })),
    );
  }
  return { failures, remoteDeletionReports };
}

type ListName = SyncedCollection | "imports";

const isListed = (name: string): name is ListName =>
  name === "imports" || syncedCollections.some((synced) => synced === name);

/** Reads imports. They aren't kept in memory, only on the device, and their page is told. */
async function readImports(): Promise<void> {
  const { refreshImports } = await import("../actions/imports");
  // An answer from anywhere but the cloud is made an error, so that tryStep lists it under
  // "imports" and the page isn't told of a change.
  if ((await refreshImports()).source !== "cloud") throw new Error("imports-unread");
  noteImportChange();
}

/**
 * Lists missing here, such as layaways, keep the shop's label in a restaurant too.
 */
const restaurantSteps: Partial<Record<ListName, string>> = {
  inventory: "Menú e insumos",
  customers: "Comensales",
  sales: "Cobros",
  orders: "Pedidos",
};

function getStepLabel(name: ListName): string {
  const { restaurantMode } = useOpenStore.getState().flags;
  // The first label found wins: the restaurant's, then the first of the shop's, then the one used
  // for removals, and at last the bare name. Sales are "Cobros" in restaurant mode and go on to
  // the shop's labels otherwise.
  const label =
    (restaurantMode && restaurantSteps[name]) || (Reflect.get(shopLabels, name) as string[] | undefined)?.[0];
  return label ?? getCollectionRemovalLabel(name) ?? name;
}

const addUpStore = (storeId: string, source: string) =>
  tryStep("local-summary", async () => {
    // refreshLocalSummaries answers false where it fails. Thrown as an error, that becomes a
    // failure, and a refresh with outdated sums ends as "partial".
    if (!(await refreshLocalSummaries({ storeId, source }))) throw new Error("local-summary-failed");
  });

/** The failure, if there was one: whatever comes after it is tried all the same. */
async function tryStep(module: string, run: () => Promise<unknown>): Promise<RefreshFailure[]> {
  try {
    // Awaited inside the try, or a rejected promise would pass the catch by. The answer is a list
    // so that callers can spread it: an empty one adds nothing.
    await run();
    return [];
  } catch (error) {
    console.warn(`Error refreshing ${module}:`, error);
    return [{ module, message: describeError(error) }];
  }
}

/**
 * An error with an empty message, or a thrown value that is no Error, gives "unknown".
 */
const describeError = (error: unknown) => (error instanceof Error && error.message) || "unknown";

function endRefresh(failures: RefreshFailure[], remoteDeletionReports: RemoteDeletionReport[]): RefreshResult {
  return { status: failures.length ? "partial" : "success", failures, remoteDeletionReports };
}

/**
 * Works the result out from the failures alone, so the catch blocks can use it without a full
 * result. The time is set however the run ended.
 */
function describeEnd({ failures }: Pick<RefreshResult, "failures">) {
  const lastResult = failures.length ? ("partial" as const) : ("success" as const);
  return { running: false, step: "", lastAt: new Date().toISOString(), lastResult, failures };
}

function describeRefresh({ failures, remoteDeletionReports }: RefreshResult): string {
  const removals = describeRemovals(countRemoved(remoteDeletionReports));
  // Removals come before failures in the text, as records vanished from the device.
  if (removals) return removals;
  return failures.length
    ? "Datos locales actualizados con algunos módulos pendientes."
    : "Datos actualizados. No se borró nada de este dispositivo.";
}

/** Drops the call once somebody has signed out, so that the next account starts without it. */
function forThisAccount<Told extends unknown[]>(tell: (...told: Told) => void): (...told: Told) => void {
  // Read when the function is wrapped and compared at every call. Wrapping after a pause could
  // therefore bind it to the next account.
  const epoch = getAccountEpoch();
  return (...told) => {
    if (epoch === getAccountEpoch()) tell(...told);
  };
}
