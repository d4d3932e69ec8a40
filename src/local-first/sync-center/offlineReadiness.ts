/*
 * Turns what was found out about a device into a report: items with a status and a text, one
 * overall status and a score. `buildOfflineReadinessReport` works out the backup reminder first,
 * since the item on manual copies is made from it, then gathers the items and derives status and
 * score from that list alone. Nothing is measured or stored here. Apart from the clock and the
 * check for an installed app, which stand in when the caller gives no value, the result depends on
 * the arguments.
 */
import { isStandalone } from "../../core/startup/entryRoute";
import type { StorageHealth } from "../storagePersistence";
import type { OfflinePreparationResult, OfflineReadinessCheck } from "./offlinePreparation";

const OFFLINE_READINESS_STATUS = Object.freeze({
  OK: "ok",
  WARNING: "warning",
  MISSING: "missing",
  UNSUPPORTED: "unsupported",
  INFO: "info",
} as const);

/**
 * Drawn from the object above, so a status is added in one place. `WEIGHTS` is a record over this
 * type and won't compile until the new status has a weight too.
 */
export type OfflineReadinessStatus = (typeof OFFLINE_READINESS_STATUS)[keyof typeof OFFLINE_READINESS_STATUS];

interface PwaInstallState {
  mode: "standalone" | "browser";
  installed: boolean;
  message: string;
}

/**
 * The browser is asked only when `standalone` is left out or undefined; an explicit false is kept.
 */
export function getPwaInstallState({ standalone: installed = isStandalone() } = {}): PwaInstallState {
  return installed
    ? { mode: "standalone", installed, message: "Quorvi esta instalada como app en este dispositivo." }
    : { mode: "browser", installed, message: "Puedes instalar Quorvi para una experiencia local mas estable." };
}

interface BackupTimes {
  lastManualBackupAt?: string;
  lastAutoBackupAt?: string;
}

export interface BackupReminderState {
  severity: OfflineReadinessStatus;
  alerts: string[];
  /**
   * True as soon as there is an alert of any kind, so also for a copy made today when persistence
   * couldn't be verified.
   */
  backupStale: boolean;
  /** Null where nobody has exported a copy. */
  manualAgeDays: number | null;
}

interface BackupReminderRequest {
  backupStatus?: BackupTimes | null;
  pendingCount?: number;
  /**
   * Three answers: true is granted, false is refused, and null means that nobody could tell.
   */
  storagePersisted?: boolean | null;
  now?: number;
}

const DAY_MS = 24 * 60 * 60_000;
/**
 * Compared with "greater than" on whole days: a copy of 7 days passes, one of 8 is stale.
 */
const STALE_AFTER_DAYS = 7;

/**
 * Goes through age, pending changes and persistence in this order, and the severity can only rise
 * on the way. A copy of 8 days with nothing pending and persistence refused gives two alerts and
 * `warning`. A copy of 3 days with pending changes and persistence granted gives one alert and
 * `missing`.
 */
export function getBackupReminderState({
  backupStatus,
  pendingCount = 0,
  storagePersisted = null,
  now = Date.now(),
}: BackupReminderRequest = {}): BackupReminderState {
  const manualAgeDays = countDays(backupStatus?.lastManualBackupAt, now);
  const alerts: string[] = [];
  let severity: OfflineReadinessStatus = "ok";
  if (manualAgeDays === null) {
    alerts.push("Nunca has exportado una copia manual de seguridad.");
    severity = "warning";
  } else if (manualAgeDays > STALE_AFTER_DAYS) {
    alerts.push(`Hace ${manualAgeDays} dias no exportas una copia de seguridad.`);
    severity = "warning";
  }
  // Ages are whole days, so a copy made 47 hours ago counts as 1 and raises no alert here, while
  // one of 48 hours counts as 2 and does.
  if (pendingCount > 0 && (manualAgeDays === null || manualAgeDays > 1)) {
    alerts.push("Tienes cambios guardados solo en este dispositivo. Exporta una copia antes de probar offline.");
    severity = "missing";
  }
  if (storagePersisted === false) {
    alerts.push("El navegador no garantizo persistencia. Haz copias de seguridad con mas frecuencia.");
    // Without this condition a refusal would lower a `missing` from the step above to `warning`.
    if (severity === "ok") severity = "warning";
  } else if (storagePersisted === null) {
    alerts.push("No se pudo verificar persistencia del navegador.");
    if (severity === "ok") severity = "info";
  }
  return { severity, alerts, backupStale: alerts.length > 0, manualAgeDays };
}

function countDays(time: string | undefined, now: number): number | null {
  // An absent time becomes an empty text, which parses to NaN just as an unreadable one does. Both
  // give null and are treated as if no copy had been exported.
  const moment = Date.parse(time ?? "");
  // Part of a day is dropped: 7.9 days count as 7. A time that lies ahead of the device's clock
  // gives 0, not a negative age.
  return Number.isNaN(moment) ? null : Math.max(0, Math.floor((now - moment) / DAY_MS));
}

export interface OfflineReadinessItem {
  id: string;
  label: string;
  status: OfflineReadinessStatus;
  detail: string;
}

export interface OfflineReadinessReport {
  status: "ok" | "warning" | "missing";
  score: number;
  items: OfflineReadinessItem[];
  backupAlert: BackupReminderState;
  cachedRoutes: number;
  missingRoutes: number;
}

/** What the last check or preparation found. */
export interface OfflinePreparationState {
  loading?: boolean;
  autoPreparing?: boolean;
  lastResult?: OfflineReadinessCheck | OfflinePreparationResult | null;
  storageHealth?: StorageHealth | null;
}

export interface LocalDataCounts {
  inventory?: number;
  customers?: number;
  orders?: number;
  sales?: number;
}

interface ReadinessSources {
  offlinePreparationState?: OfflinePreparationState | null;
  backupStatus?: BackupTimes | null;
  pendingCount?: number;
  pwaInstallState?: PwaInstallState | null;
  localDataCounts?: LocalDataCounts | null;
  isOnline?: boolean;
  now?: number;
}

/**
 * The weights stay between 0 and 1, which keeps the score between 0 and 100.
 */
const WEIGHTS: Record<OfflineReadinessStatus, number> = {
  ok: 1,
  info: 0.75,
  warning: 0.5,
  unsupported: 0.4,
  missing: 0,
};

/** How ready this device is for a day without a network. */
export function buildOfflineReadinessReport(sources: ReadinessSources): OfflineReadinessReport {
  const { offlinePreparationState: state, backupStatus, pendingCount = 0, now } = sources;
  const result = state?.lastResult;
  // Storage health that was handed over separately goes before the one inside the last result.
  const storage = state?.storageHealth ?? result?.storage;
  const { cachedCount = 0, missingCount = 0 } = result?.criticalRoutes ?? {};
  const storagePersisted = storage?.persisted;
  // `now` and `storagePersisted` may be undefined here, and the defaults of the called function
  // then apply: the present time, and null for unknown persistence.
  const backupAlert = getBackupReminderState({ backupStatus, pendingCount, storagePersisted, now });
  const items = [
    ...describeApplication(sources),
    ...describeRecords(sources),
    ...describeBackups(backupAlert, backupStatus),
    describePersistence(storage),
    describeRoutes(cachedCount, missingCount),
    describeOnlineFeatures(sources.isOnline),
  ];
  // Items with `info` or `unsupported` lower the score but leave the overall status at `ok`.
  const hasItem = (status: OfflineReadinessStatus) => items.some((item) => item.status === status);
  // With no sources at all, ten warnings give 5, the empty outbox 1, two `info` items 1.5 and
  // unknown persistence 0.4. That is 7.9 of 14, a score of 56. The list has fixed entries, so the
  // division below never meets a zero.
  const weight = items.reduce((sum, { status }) => sum + WEIGHTS[status], 0);
  return {
    status: hasItem("missing") ? "missing" : hasItem("warning") ? "warning" : "ok",
    score: Math.round((weight / items.length) * 100),
    items,
    backupAlert,
    cachedRoutes: cachedCount,
    missingRoutes: missingCount,
  };
}

/** Nobody has looked yet where there is no flag. */
function readFlag(flag: boolean | undefined): OfflineReadinessStatus {
  if (flag === undefined) return "warning";
  return flag ? "ok" : "missing";
}

/**
 * Support is looked at first. A part that the browser lacks also has `ready: false`, which
 * `readFlag` would call `missing`, and one such item makes the whole report `missing`.
 */
const readSupport = (part: { supported: boolean; ready: boolean } | undefined) =>
  part?.supported === false ? "unsupported" : readFlag(part?.ready);

function describeApplication({ pwaInstallState, offlinePreparationState }: ReadinessSources): OfflineReadinessItem[] {
  const result = offlinePreparationState?.lastResult;
  return [
    {
      id: "pwa-installed",
      label: "App instalada",
      status: pwaInstallState?.installed ? "ok" : "warning",
      detail: pwaInstallState?.message || "Instalar mejora la experiencia local.",
    },
    {
      id: "service-worker",
      label: "Service Worker",
      status: readSupport(result?.serviceWorker),
      detail: result?.serviceWorker.ready ? "Activo para cache offline." : "Prepara la app con conexion.",
    },
    {
      id: "app-shell",
      label: "App shell offline",
      status: readFlag(result?.appShellReady),
      detail: result?.appShellReady ? "Rutas y recursos basicos listos." : "Falta preparar rutas/assets.",
    },
    {
      id: "indexeddb",
      label: "IndexedDB",
      status: readSupport(result?.indexedDb),
      detail: result?.indexedDb.ready ? "Base local disponible." : "Base local no confirmada.",
    },
  ];
}

function describeRecords({
  offlinePreparationState,
  localDataCounts,
  pendingCount = 0,
}: ReadinessSources): OfflineReadinessItem[] {
  const { inventory = 0, customers = 0, orders = 0, sales = 0 } = localDataCounts ?? {};
  const result = offlinePreparationState?.lastResult;
  // The last result has one of two shapes. `dataReady`, where it is present, decides even if it is
  // false; otherwise `hasBootState` does. Without a result the store counts as not booted.
  const isBooted = Boolean(result && ("dataReady" in result ? result.dataReady : result.hasBootState));
  // The worst status given here is `warning`, so a new store without products, customers or sales
  // gets a lower score but isn't reported as `missing`.
  const describe = (id: string, label: string, isGood: boolean, good: string, otherwise: string) =>
    ({ id, label, status: isGood ? "ok" : "warning", detail: isGood ? good : otherwise }) as const;
  const history = orders + sales;
  const notBooted = "Conectate una vez para cachear tienda/perfil.";
  const noProducts = "Sin inventario cacheado en este dispositivo.";
  const noHistory = "Historial offline disponible solo si ya fue cacheado.";
  const waiting = `${pendingCount} pendiente(s) por sincronizar.`;
  return [
    describe("boot", "Tienda y permisos", isBooted, "Boot local confirmado.", notBooted),
    describe("inventory", "Inventario", inventory > 0, `${inventory} producto(s) locales.`, noProducts),
    describe(
      "customers",
      "Clientes",
      customers > 0,
      `${customers} cliente(s) locales.`,
      "Sin clientes cacheados o tienda nueva.",
    ),
    describe("orders-sales", "Pedidos y ventas", history > 0, `${history} registro(s) locales.`, noHistory),
    describe("outbox", "Pendientes locales", pendingCount <= 0, "Outbox sin pendientes activos.", waiting),
  ];
}

/**
 * Shows the first alert only, while the severity may come from a later one: with no copy and
 * changes pending, the status is `missing` and the text says that no copy was ever exported.
 */
function describeBackups(alert: BackupReminderState, times: BackupTimes | null | undefined): OfflineReadinessItem[] {
  // Whether there is a time is what counts here; its age isn't looked at.
  const hasAutomatic = Boolean(times?.lastAutoBackupAt);
  return [
    {
      id: "backup-manual",
      label: "Backup manual",
      status: alert.severity,
      detail: alert.alerts[0] ?? "Copia manual al dia.",
    },
    {
      id: "backup-auto",
      label: "Backup automatico",
      status: hasAutomatic ? "ok" : "warning",
      detail: hasAutomatic ? "Hay backup automatico local." : "Aun no hay backup automatico local.",
    },
  ];
}

function describePersistence(storage: StorageHealth | null | undefined): OfflineReadinessItem {
  // A missing health record and an unknown answer become the same null, kept apart from false,
  // which is a refusal and a warning.
  const persisted = storage?.persisted ?? null;
  return {
    id: "persistence",
    label: "Persistencia",
    status: persisted === null ? "unsupported" : persisted ? "ok" : "warning",
    detail: storage?.recommendation || "Persistencia no verificada.",
  };
}

function describeRoutes(cached: number, missing: number): OfflineReadinessItem {
  // Missing addresses are looked at first, so 3 cached and 8 missing is a warning. Zero of both
  // means that nothing has been measured, which is `info`.
  return {
    id: "critical-routes",
    label: "Rutas criticas",
    status: missing > 0 ? "warning" : cached > 0 ? "ok" : "info",
    detail:
      cached > 0 ? `${cached} cacheadas, ${missing} faltantes.` : "Ejecuta preparar sin conexion para medir cache.",
  };
}

/**
 * Left out, the connection counts as present. Even then this item weighs 0.75, so a device with
 * the other 13 items at `ok` reaches 13.75 of 14, a score of 98.
 */
function describeOnlineFeatures(isOnline = true): OfflineReadinessItem {
  return {
    id: "online-only",
    label: "Funciones con internet",
    status: isOnline ? "info" : "warning",
    detail: "99Envios, pagos, soporte realtime, publicacion catalogo y sync cloud requieren conexion.",
  };
}
