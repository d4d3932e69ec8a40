/*
 * Builds a store's backup document, keeps it in the device's database or hands it out as a file,
 * and tells when the next automatic one is due. Building reads the chosen sources, redacts each
 * part, derives the migration package from the redacted parts and measures the result last.
 * Keeping a backup stores that document as a Blob beside a few figures and then trims old
 * automatic ones. The status and the due time are both worked out from these stored records.
 */
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { saveBlobFileWithNativePicker, saveTextFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { asArray, firstText, slugifyKeepingCase, toText } from "../../core/rules/text";
import { type LocalDbRecord, listLocalDbRecords, listLocalDbRecordsByIndex } from "../localDatabase";
import { writeLocalDb } from "../localTransaction";
import { getCachedStoreSnapshot } from "../storeSnapshots";
import { createRedaction } from "./backupRedaction";
import { type BackupSource, LOCAL_BACKUP_STORES, readBackupStoreRecords } from "./backupSources";
import { CanonicalWriter } from "./canonicalJson";
import { type BackupMigrationData, buildMigrationPackage } from "./migrationPackage";

export const BACKUP_REPORT_TYPE = "quorvi_local_backup";
export const BACKUP_SCHEMA_VERSION = 2;

type BackupType = "manual" | "auto";

export interface BackupRequest {
  storeId?: string;
  storeInfo?: LocalDbRecord;
  userInfo?: { uid?: string; email?: string; profileId?: string; profileRole?: string; role?: string };
  profiles?: object[];
  settings?: object;
  migrationData?: BackupMigrationData;
  type?: BackupType;
  includeImages?: boolean;
  notes?: string[];
  /** Names of sources; all of them when there is none. */
  stores?: readonly string[];
}

export type LocalBackupFile = Awaited<ReturnType<typeof buildLocalBackup>>;

/** One document with all that the device holds of a store, without any credential. */
export async function buildLocalBackup(request: BackupRequest) {
  const { storeInfo = {}, type = "manual", includeImages = false, migrationData = {} } = request;
  // An explicit id goes before those in storeInfo. Without any, nothing could be read or filed, so
  // the build stops here.
  const storeId = firstText(request.storeId, storeInfo.storeId, storeInfo.id);
  if (!storeId) throw new Error("backup-store-id-required");
  const generatedAt = new Date().toISOString();
  const stores = chooseSources(request.stores);
  // One redaction serves the whole document, so that the removed fields of all parts end up in a
  // single list of paths that start with "backup".
  const redaction = createRedaction("backup");

  const localData: Partial<Record<BackupSource, LocalDbRecord[]>> = {};
  for (const source of stores) {
    const records = await readBackupStoreRecords(source, storeId);
    localData[source] = await redaction.redactRecords(records, "localData", source);
  }
  // The snapshot is optional: if reading it fails, the build goes on and storeInfo takes its
  // place.
  const snapshot = await getCachedStoreSnapshot(storeId).catch(() => null);
  // Redacted once and used twice, in the migration package and at the top level of the document,
  // so both show the same content.
  const shared = {
    storeInfo: redaction.redact(describeStore(storeId, storeInfo, snapshot), "storeInfo"),
    userInfo: redaction.redact(describeUser(request.userInfo), "userInfo"),
    storeSnapshot: redaction.redact(snapshot ?? storeInfo, "storeSnapshot"),
    profiles: redaction.redact(asArray(request.profiles) as LocalDbRecord[], "profiles"),
    settings: redaction.redact(request.settings ?? {}, "settings"),
  };
  const { collections = {}, runtime = {}, coverage = [], sourceMetadata = {} } = migrationData;
  const writer = new CanonicalWriter();
  // The properties are evaluated in the order they are written. The excluded paths come last
  // because the redactions above still add to them; listed earlier, the fields removed from the
  // cloud's collections could be missing.
  const migration = await buildMigrationPackage(
    {
      storeId,
      exportedAt: generatedAt,
      ...shared,
      localData,
      migrationData: {
        collections: redaction.redact(collections, "cloudCollections"),
        runtime: redaction.redact(runtime, "runtime"),
        coverage: redaction.redact(coverage, "coverage"),
        sourceMetadata: redaction.redact(sourceMetadata, "sourceMetadata"),
      },
      excludedPaths: redaction.listExcludedPaths(),
    },
    writer,
  );
  // Judged by the assets that were found in the data, not by the includeImages setting.
  const hasEmbeddedImages = migration.manifest.assets.some(({ strategy }) => strategy === "embedded");
  const backup = {
    app: "Quorvi",
    reportType: BACKUP_REPORT_TYPE,
    schemaVersion: BACKUP_SCHEMA_VERSION,
    id: buildBackupId(storeId, type, generatedAt),
    type,
    generatedAt,
    storeId,
    storeInfo: shared.storeInfo,
    userInfo: shared.userInfo,
    metadata: {
      includeImages,
      imageStrategy: hasEmbeddedImages ? "embedded-and-references" : "references-only",
      source: Object.keys(collections).length ? "local-indexeddb-and-cloud-snapshot" : "local-indexeddb",
      scope: stores.length === LOCAL_BACKUP_STORES.length ? "global" : "partial",
      stores,
      notes: asArray(request.notes).map((note) => toText(note).trim().slice(0, 160)),
      /** Lets a damaged file be recognised before anything of it is restored. */
      localDataSha256: await writer.digest(localData),
    },
    storeSnapshot: shared.storeSnapshot,
    profiles: shared.profiles,
    settings: shared.settings,
    globalSettings: localData.settings ?? [],
    localData,
    counts: countBackupRecords(localData),
    migration,
  };
  // Measured before sizeBytes is added, so the figure leaves out that field itself. Whoever checks
  // it must remove the field first.
  const { size } = await writer.write(backup);
  return { ...backup, sizeBytes: size };
}

/**
 * An empty list means all sources. Unknown names are dropped, so a list with nothing but unknown
 * names selects no source rather than all. The result follows the order of LOCAL_BACKUP_STORES.
 */
function chooseSources(names: readonly string[] = []): BackupSource[] {
  const wanted = LOCAL_BACKUP_STORES.filter((source) => names.includes(source));
  return names.length ? wanted : [...LOCAL_BACKUP_STORES];
}

/**
 * What the caller passes goes before the cached snapshot, which only fills in a missing name or
 * currency. The id is set after the spread, so it replaces whatever id storeInfo carried.
 */
function describeStore(storeId: string, storeInfo: LocalDbRecord, snapshot: LocalDbRecord | null): LocalDbRecord {
  return {
    ...storeInfo,
    id: storeId,
    storeId,
    name: firstText(storeInfo.name, snapshot?.name),
    currencyCode: firstText(storeInfo.currencyCode, snapshot?.currencyCode) || "COP",
  };
}

function describeUser({ uid, email, profileId, profileRole, role }: NonNullable<BackupRequest["userInfo"]> = {}) {
  return {
    uid: toText(uid),
    email: toText(email),
    profileId: toText(profileId),
    profileRole: toText(profileRole || role),
  };
}

export function countBackupRecords(localData: object): Record<string, number> {
  // A list counts its entries, any other value counts as 1 and a missing one as 0.
  const count = (records: unknown) => (Array.isArray(records) ? records.length : Number(Boolean(records)));
  return Object.fromEntries(Object.entries(localData).map(([source, records]) => [source, count(records)]));
}

export const slugifyBackupName = (name: unknown) => slugifyKeepingCase(name, 50) || "tienda";

/**
 * Turns "2026-03-07T10:20:30.456Z" into "2026-03-07T10-20-30-456Z", since some file systems don't
 * allow colons in names.
 */
const toFileTime = (time: string) => time.replace(/[:.]/g, "-");

const buildBackupId = (storeId: string, type: BackupType, time: string) =>
  [slugifyBackupName(storeId), type, toFileTime(time)].join("-");

function getBackupFileName({ storeInfo, storeId, generatedAt }: LocalBackupFile): string {
  return `quorvi-backup-${slugifyBackupName(storeInfo.name || storeId)}-${toFileTime(generatedAt)}.json`;
}

/**
 * Larger files aren't indented: nobody reads them, and the indentation alone could make them too large to be restored.
 */
const MAX_INDENTED_BYTES = 32 * 1024 * 1024;

export async function saveLocalBackupFile(backup: LocalBackupFile) {
  const filename = getBackupFileName(backup);
  const file = {
    filename,
    mimeType: "application/json;charset=utf-8",
    notificationTitle: "Copia de seguridad guardada",
    notificationBody: `${filename} quedo guardada en tu dispositivo.`,
  };
  // sizeBytes is the size without indentation, so a file just below the limit becomes larger than
  // 32 MiB once it is indented.
  if (backup.sizeBytes <= MAX_INDENTED_BYTES) {
    return saveTextFileWithNativePicker({ ...file, content: JSON.stringify(backup, null, 2) });
  }
  const content = await writeBackup(backup);
  // The Android shell takes a file as text; a browser writes it from where it is.
  return isQuorviNativeAndroid()
    ? saveTextFileWithNativePicker({ ...file, content: await content.text() })
    : saveBlobFileWithNativePicker({ ...file, blob: content });
}

const writeBackup = (backup: LocalBackupFile) => new CanonicalWriter().write(backup, { isSorted: false });

interface LocalBackupRecord {
  id: string;
  storeId: string;
  type: BackupType;
  createdAt: string;
  updatedAtLocal: string;
  sizeBytes: number;
  counts: Record<string, number>;
  /** The whole file. The browser leaves its content on the disk when the list of backups is read. */
  backup: Blob;
}

interface KeepOptions {
  maxAutoBackups?: number;
}

/**
 * maxAutoBackups concerns only the keeping and is split off before the build. The caller gets the
 * whole document back, not the stored record.
 */
export async function createLocalBackup({ maxAutoBackups, ...request }: BackupRequest & KeepOptions) {
  const backup = await buildLocalBackup(request);
  await saveLocalBackupRecord(backup, { maxAutoBackups });
  return backup;
}

export async function saveLocalBackupRecord(
  backup: LocalBackupFile,
  { maxAutoBackups }: KeepOptions = {},
): Promise<LocalBackupRecord> {
  const { id, storeId, type = "manual", sizeBytes, counts = {} } = backup;
  if (!id || !storeId) throw new Error("backup-record-invalid");
  const now = new Date().toISOString();
  const content = await writeBackup(backup);
  const record: LocalBackupRecord = {
    id,
    storeId,
    type,
    createdAt: backup.generatedAt || now,
    updatedAtLocal: now,
    sizeBytes: sizeBytes || content.size,
    counts,
    backup: content,
  };
  // The new backup is written before old ones are removed. If writing fails, the error ends the
  // call here and the earlier backups are untouched.
  await writeLocalDb(["local_backups"], (transaction) => transaction.put("local_backups", record));
  if (type === "auto") await trimAutoLocalBackups(storeId, maxAutoBackups);
  return record;
}

/** Of one store or of all, newest first. */
async function listLocalBackups(storeId: string): Promise<LocalBackupRecord[]> {
  // An empty store id lists the backups of all stores. A failed read counts as no backups, so the
  // trimming then removes nothing and an automatic backup appears due.
  const backups = await (storeId
    ? listLocalDbRecordsByIndex<LocalBackupRecord>("local_backups", "storeId", storeId)
    : listLocalDbRecords<LocalBackupRecord>("local_backups")
  ).catch(() => []);
  // ISO times in UTC sort as text in the order of time. The trimming and the status both rely on
  // the newest being first.
  return backups.sort((one, other) => other.createdAt.localeCompare(one.createdAt));
}

const KEPT_AUTO_BACKUPS = 7;

/** Removes the oldest automatic backups and returns how many. Those that a person made stay. */
async function trimAutoLocalBackups(storeId: string, keep = KEPT_AUTO_BACKUPS): Promise<number> {
  // Skips the newest ones and takes the rest: of eight automatic backups, with seven kept, only
  // the oldest is surplus.
  const surplus = (await listLocalBackups(storeId)).filter(({ type }) => type === "auto").slice(keep);
  const deletions = surplus.map(({ id }) =>
    writeLocalDb(["local_backups"], (transaction) => transaction.delete("local_backups", id)),
  );
  // Each deletion has its own transaction, so one that fails neither stops the others nor is
  // counted.
  return (await Promise.allSettled(deletions)).filter(({ status }) => status === "fulfilled").length;
}

export type BackupStatus = Awaited<ReturnType<typeof getLocalBackupStatus>>;

export async function getLocalBackupStatus(storeId: string) {
  // Leaves out the Blob, so that a status carries only the small figures.
  const backups = (await listLocalBackups(storeId)).map(({ id, type, createdAt, sizeBytes, counts }) => {
    return { id, type, createdAt, sizeBytes, counts };
  });
  // The list is sorted, so the first match is the newest. An empty text means there is none of
  // that type.
  const findNewest = (wanted: BackupType) => backups.find(({ type }) => type === wanted)?.createdAt ?? "";
  return {
    storeId,
    backupCount: backups.length,
    lastAutoBackupAt: findNewest("auto"),
    lastManualBackupAt: findNewest("manual"),
    lastBackupSize: backups[0]?.sizeBytes ?? 0,
    backups,
  };
}

const AUTO_BACKUP_INTERVAL_MS = 30 * 60_000;

/**
 * Only automatic backups count: a manual one made a minute ago doesn't put off the next. A store
 * without an automatic backup is due at once.
 */
export async function shouldCreateAutoBackup(storeId: string, { minIntervalMs = AUTO_BACKUP_INTERVAL_MS } = {}) {
  const { lastAutoBackupAt } = await getLocalBackupStatus(storeId);
  return !lastAutoBackupAt || Date.now() - Date.parse(lastAutoBackupAt) >= minIntervalMs;
}
