import { isRecord, toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import type { LocalDbRecord } from "../localDatabase";
import { isRestoredCopy } from "../recordStamps";
import { collectBackupAssetReferences } from "./backupAssets";
import { BACKUP_COLLECTION_BY_LOCAL_STORE, type BackupSource } from "./backupSources";
import { CanonicalWriter } from "./canonicalJson";

/** What was read from the cloud for a complete backup, one entry for each question. */
export interface BackupCoverage {
  source: string;
  collection: string;
  /** Without these the backup isn't a whole one. */
  required?: boolean;
  status: "complete" | "failed";
  records?: number;
  errorCode?: string;
}

export interface BackupMigrationData {
  collections?: Record<string, LocalDbRecord[]>;
  runtime?: object;
  coverage?: BackupCoverage[];
  sourceMetadata?: object;
}

type LocalData = Partial<Record<BackupSource, LocalDbRecord[]>>;

/** Everything here has been redacted. */
interface PackageInput {
  storeId: string;
  exportedAt: string;
  storeInfo: LocalDbRecord;
  storeSnapshot: LocalDbRecord;
  userInfo: object;
  profiles: LocalDbRecord[];
  settings: object;
  localData: LocalData;
  migrationData: Required<BackupMigrationData>;
  excludedPaths: string[];
}

const SECURITY_POLICY = "Authentication secrets, PINs, tokens, API keys and certificates are intentionally excluded.";

/** The store as one set of collections, to be moved into GRELIX, with what it takes to see that nothing got lost. */
export async function buildMigrationPackage(input: PackageInput, writer = new CanonicalWriter()) {
  const { storeId, localData, userInfo, settings, migrationData, excludedPaths } = input;
  const { collections, store } = collectCollections(input);
  const pendingOperations = localData.outbox ?? [];
  const core = {
    contract: "grelix.store-migration.v1",
    schemaVersion: 1,
    sourceApplication: "Quorvi",
    targetApplication: "GRELIX",
    exportedAt: input.exportedAt,
    storeId,
    data: {
      store,
      profiles: collections.profiles ?? [],
      user: userInfo,
      settings,
      collections,
      runtime: migrationData.runtime,
      pendingOperations,
      localOperationalState: {
        appMeta: localData.appMeta ?? [],
        storeSnapshot: localData.storeSnapshot ?? [],
        settings: localData.settings ?? [],
        syncLogs: localData.syncLogs ?? [],
        recoveryHistory: localData.recovery_history ?? [],
      },
    },
  };
  const described = await describeCollections(collections, writer);
  const assets = collectBackupAssetReferences(core.data);
  const payloadSha256 = await writer.digest(core);
  if (!payloadSha256) throw new Error("backup-integrity-unavailable");
  const failedRequiredSources = listFailedRequiredSources(migrationData.coverage);
  const isComplete = migrationData.coverage.length > 0 && failedRequiredSources.length === 0;
  const lists = Object.values(collections);
  return {
    ...core,
    manifest: {
      scope: "single-store",
      status: isComplete ? "complete" : "local-or-partial",
      sourceMetadata: migrationData.sourceMetadata,
      coverage: migrationData.coverage,
      failedRequiredSources,
      collections: described,
      totals: {
        collections: lists.length,
        records: lists.reduce((sum, { length }) => sum + length, 0),
        pendingOperations: pendingOperations.length,
        assets: assets.length,
      },
      assets,
      excludedSecurityFields: excludedPaths,
      securityPolicy: SECURITY_POLICY,
      integrity: { algorithm: "SHA-256", canonicalization: "sorted-json-v1", payloadSha256 },
    },
  };
}

export function listFailedRequiredSources(coverage: readonly BackupCoverage[]): string[] {
  return coverage
    .filter(({ required, status }) => required !== false && status !== "complete")
    .map((entry) => firstText(entry.source, toFields(entry).id));
}

async function describeCollections(collections: Record<string, LocalDbRecord[]>, writer: CanonicalWriter) {
  const described: Record<string, { records: number; sizeBytes: number; sha256: string }> = {};
  for (const [name, rows] of Object.entries(collections)) {
    const { size } = await writer.write(rows);
    described[name] = { records: rows.length, sizeBytes: size, sha256: await writer.digest(rows) };
  }
  return described;
}

function collectCollections(input: PackageInput) {
  const { storeId, storeSnapshot, storeInfo, profiles } = input;
  const merged = mergeBackupCollections(input.migrationData.collections, input.localData, storeId);
  const stores = merged.stores ?? [];
  const store =
    stores.find(({ id }) => id === storeId) ??
    stores.find((row) => row.storeId === storeId) ??
    [storeSnapshot, storeInfo].find((record) => Object.keys(record).length > 0) ??
    {};
  const collections = {
    ...merged,
    stores: Object.keys(store).length ? [store] : [],
    profiles: mergeProfiles([...(merged.profiles ?? []), ...profiles], storeId),
  };
  return { store, collections: sortByName(collections) };
}

const sortByName = <Value>(record: Record<string, Value>): Record<string, Value> =>
  Object.fromEntries(Object.entries(record).sort(([one], [other]) => (one < other ? -1 : 1)));

const isOfStore = (row: LocalDbRecord, storeId: string) => !row.storeId || row.storeId === storeId;

function mergeProfiles(profiles: LocalDbRecord[], storeId: string): LocalDbRecord[] {
  const byKey = new Map<string, LocalDbRecord>();
  for (const [place, profile] of profiles.entries()) {
    if (!isRecord(profile) || !isOfStore(profile, storeId)) continue;
    const key = getRowKey(profile, place);
    byKey.set(key, { ...byKey.get(key), ...profile });
  }
  return [...byKey.values()];
}

/** The cloud's rows, and over them what this device has changed or added and the cloud doesn't know. */
function mergeBackupCollections(
  cloudCollections: Record<string, LocalDbRecord[]>,
  localData: LocalData,
  storeId: string,
): Record<string, LocalDbRecord[]> {
  const merged = new Map<string, Map<string, LocalDbRecord>>();
  const open = (name: string) => {
    const rows = merged.get(name) ?? new Map<string, LocalDbRecord>();
    merged.set(name, rows);
    return rows;
  };
  for (const [name, cloudRows] of Object.entries(cloudCollections)) {
    const rows = open(name);
    for (const [place, row] of cloudRows.entries()) {
      if (isRecord(row) && isOfStore(row, storeId)) rows.set(getRowKey(row, place), row);
    }
  }
  for (const [source, name] of BACKUP_COLLECTION_BY_LOCAL_STORE) {
    const localRows = localData[source];
    if (!localRows) continue;
    const rows = open(name);
    for (const [place, row] of localRows.entries()) {
      if (!isRecord(row) || !isOfStore(row, storeId)) continue;
      const key = getRowKey(row, place);
      const known = rows.get(key);
      if (!known) rows.set(key, row);
      else if (isLocallyPending(source, row)) rows.set(key, { ...known, ...row });
    }
  }
  const lists = [...merged].map(([name, rows]) => [
    name,
    reuseList([...rows.values()], localData[name as BackupSource]),
  ]);
  return sortByName(Object.fromEntries(lists));
}

/** A list that came out as the device holds it is written only once. */
function reuseList(rows: LocalDbRecord[], localRows: LocalDbRecord[] = []): LocalDbRecord[] {
  const isSame = rows.length === localRows.length && rows.every((row, place) => row === localRows[place]);
  return isSame ? localRows : rows;
}

function getRowKey(row: LocalDbRecord, place: number): string {
  const { id, key, clientMutationId, importId, productId, orderId, saleId } = row;
  return firstText(id, key, clientMutationId, importId, productId, orderId, saleId) || `row-${place}`;
}

const PENDING_STATUSES = ["local_only", "pending", "failed", "conflict"];

function isLocallyPending(source: BackupSource, row: LocalDbRecord): boolean {
  // What came back from an earlier backup is older than what the cloud has.
  if (isRestoredCopy(row)) return false;
  const status = toLowerText(toFields(row.localFirst).status || toText(row.syncStatus));
  return (
    source === "ordersPending" ||
    source === "salesPending" ||
    [row.cloudSyncPending, row.pendingSync, row.localOnly].includes(true) ||
    PENDING_STATUSES.includes(status)
  );
}
