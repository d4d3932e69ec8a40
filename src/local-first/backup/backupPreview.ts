import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { LocalDbRecord } from "../localDatabase";
import { BACKUP_REPORT_TYPE, BACKUP_SCHEMA_VERSION, countBackupRecords } from "./backupFile";
import { CanonicalWriter, computeCanonicalSha256 } from "./canonicalJson";

/** A file that says it is a backup. Whatever else it holds is read with care: anybody's version may have written it. */
export type ParsedBackup = Record<string, unknown>;

export interface BackupPreview {
  id: string;
  reportType: string;
  schemaVersion: number;
  generatedAt: string;
  storeId: string;
  storeName: string;
  sizeBytes: number;
  counts: Record<string, number>;
  migrationContract: string;
  migrationStatus: string;
  migrationCounts: object;
  warnings: string[];
  backup: ParsedBackup;
  fileName?: string;
}

/** 256 MiB: a phone's browser can't hold more. */
export const MAX_BACKUP_BYTES = 268_435_456;

function parseLocalBackupText(text: string): ParsedBackup {
  const backup = toFields(JSON.parse(text.trim() ? text : "{}"));
  requireBackup(backup);
  const version = Number(backup.schemaVersion);
  if (!(version > 0 && version <= BACKUP_SCHEMA_VERSION)) throw new Error("backup-unsupported-version");
  return backup;
}

function requireBackup({ reportType }: ParsedBackup): void {
  if (reportType !== BACKUP_REPORT_TYPE) throw new Error("backup-invalid-type");
}

/** What a backup holds, told without writing anything. */
export async function previewLocalBackup(backup: ParsedBackup): Promise<BackupPreview> {
  requireBackup(backup);
  const storeInfo = toFields(backup.storeInfo);
  const migration = toFields(backup.migration);
  const { status, totals } = toFields(migration.manifest);
  return {
    id: toText(backup.id),
    reportType: BACKUP_REPORT_TYPE,
    schemaVersion: Number(backup.schemaVersion),
    generatedAt: toText(backup.generatedAt),
    storeId: firstText(backup.storeId, storeInfo.storeId),
    storeName: toText(storeInfo.name),
    sizeBytes: Number(backup.sizeBytes) || (await new CanonicalWriter().write(backup)).size,
    counts: (backup.counts as Record<string, number>) ?? countBackupRecords(toFields(backup.localData)),
    migrationContract: toText(migration.contract),
    migrationStatus: toText(status) || "missing",
    migrationCounts: toFields(totals),
    warnings: listWarnings(backup),
    backup,
  };
}

const HOLDS_OUTBOX =
  "El backup contiene outbox. No se restaurara automaticamente para evitar duplicar sincronizaciones.";

/** The first warning, as a page says it. */
export const getShownWarning = ({ warnings: [first] }: { warnings: readonly string[] }): string | undefined =>
  first === HOLDS_OUTBOX
    ? "Esta copia tiene cambios que no habían llegado a la nube. No se envían de nuevo, para no duplicarlos."
    : first;

function listWarnings({ localData, metadata, schemaVersion, migration }: ParsedBackup): string[] {
  const { status } = toFields(toFields(migration).manifest);
  const warnings: [boolean, string][] = [
    [listBackupRows(localData, "outbox").length > 0, HOLDS_OUTBOX],
    [
      toFields(metadata).imageStrategy !== "embedded",
      "Las imagenes se restauran como referencias, no como binarios embebidos.",
    ],
    [Number(schemaVersion) < 2, "Backup de version anterior: se importara en modo copia local."],
    [!migration, "Este respaldo no contiene el paquete de migracion GRELIX."],
    [status !== "complete", "El paquete GRELIX contiene solo fuentes locales o parciales."],
  ];
  return warnings.filter(([isTrue]) => isTrue).map(([, text]) => text);
}

export const listBackupRows = (localData: unknown, source: string) =>
  asArray(toFields(localData)[source]) as LocalDbRecord[];

async function readBackupFileText(file: File | null | undefined): Promise<string> {
  if (!file) throw new Error("backup-file-required");
  if (!file.size) throw new Error("backup-file-empty");
  if (file.size > MAX_BACKUP_BYTES) throw new Error("backup-file-too-large");
  return file.text();
}

/** Lets go of the text as soon as it has been read: it is as large as all that is made of it. */
export async function previewLocalBackupText(text: string, fileName = ""): Promise<BackupPreview> {
  return previewWholeBackup(openBackup(text), fileName.trim());
}

function openBackup(text: string): ParsedBackup {
  if (!text.trim()) throw new Error("backup-file-empty");
  // No letter takes more than three bytes: most files needn't be measured.
  const isLarge = text.length * 3 > MAX_BACKUP_BYTES && new Blob([text]).size > MAX_BACKUP_BYTES;
  if (isLarge) throw new Error("backup-file-too-large");
  return dropMigrationData(parseLocalBackupText(text));
}

/** Drops the part that is meant for another application: nothing of it is restored, and a phone needs the memory. */
function dropMigrationData(backup: ParsedBackup): ParsedBackup {
  return backup.migration ? { ...backup, migration: { ...toFields(backup.migration), data: undefined } } : backup;
}

/**
 * Compares the file with its own digest, since a price that lost a digit on a bad memory card still looks like a price.
 * Older files have no digest.
 */
async function previewWholeBackup(backup: ParsedBackup, fileName: string): Promise<BackupPreview> {
  const { localDataSha256 } = toFields(backup.metadata);
  const found = localDataSha256 ? await computeCanonicalSha256(backup.localData) : "";
  if (found && found !== localDataSha256) throw new Error("backup-damaged");
  return { ...(await previewLocalBackup(backup)), fileName };
}

export async function readLocalBackupFile(file: File | null | undefined): Promise<BackupPreview> {
  return previewLocalBackupText(await readBackupFileText(file), file?.name);
}
