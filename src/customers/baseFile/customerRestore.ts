import { accountDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { setNow } from "../../core/backend/writeNow";
import { toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { toText } from "../../core/rules/text";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import { getCustomerWords } from "../screen/customerWords";
import { readWholeBase } from "./customerBaseFile";
import { matchCustomers } from "./restoreMatches";
import {
  getPersonKey,
  joinRows,
  normalizeCustomerRestoreRow,
  pickGivenFields,
  type RestorePayload,
  type RestoreRow,
} from "./restoreRows";

interface MatchedRow extends RestoreRow {
  /** The id of the customer that the row updates; empty for a new one. */
  matchId: string;
  matchName: string;
  /**
   * The id to write to. Made with the preview, so that trying again after a failure doesn't add a new customer twice.
   */
  id: string;
}

/** What a file would change, before anything is written. */
export interface CustomerRestorePreview {
  fileName: string;
  total: number;
  rows: MatchedRow[];
  /** Rows that can't be restored. */
  errors: RestoreRow[];
  newCount: number;
  updateCount: number;
}

/** Returns null, after telling the person why, when there is nothing to restore. */
export async function readCustomerRestoreFile(
  shell: CustomersShell,
  file: File,
): Promise<CustomerRestorePreview | null> {
  const { many } = getCustomerWords(shell.restaurantMode);
  if (!mayRestore(shell)) return null;
  try {
    const sources = listSources(JSON.parse(await file.text()));
    if (sources.length > 0) return await previewForStore(shell, file.name, sources);
    shell.showNotification(`El archivo no contiene ${many} para restaurar.`, "error");
  } catch {
    shell.showNotification(`No se pudo leer el archivo de ${many}.`, "error");
  }
  return null;
}

function mayRestore({ isMaster, restaurantMode, showNotification }: CustomersShell): boolean {
  if (!isMaster) {
    showNotification(`Solo un administrador puede restaurar ${getCustomerWords(restaurantMode).many}.`, "error");
  }
  return isMaster;
}

/** Accepts a file of this application, or a plain list from elsewhere. */
function listSources(content: unknown): readonly unknown[] {
  const { customers } = toFields(content);
  if (Array.isArray(customers)) return customers;
  return Array.isArray(content) ? content : [];
}

/** Needs all of the store's customers: with only half of them, the file would add the others a second time. */
async function previewForStore(shell: CustomersShell, fileName: string, sources: readonly unknown[]) {
  const customers = await readWholeBase(shell);
  return customers && previewCustomerRestore({ ...shell, customers }, fileName, sources);
}

interface RestoredStore extends Pick<CustomersShell, "activeStoreId" | "restaurantMode"> {
  customers: readonly CustomerRecord[];
}

export function previewCustomerRestore(
  { activeStoreId, customers, restaurantMode }: RestoredStore,
  fileName: string,
  sources: readonly unknown[],
): CustomerRestorePreview {
  const context = { storeId: activeStoreId, restoredAt: new Date().toISOString(), restaurantMode };
  const read = sources.map((source) => normalizeCustomerRestoreRow(source, context));
  const valid = read.filter(({ errors }) => errors.length === 0);
  const matches = matchCustomers(
    valid.map(({ payload }) => payload),
    customers,
  );
  // The customer for each person in the file, so that two rows of one person lead to the same one.
  const people = new Map<string, Pick<MatchedRow, "id" | "matchId" | "matchName">>();
  const describe = ({ id, name }: CustomerRecord) => ({ id, matchId: id, matchName: toText(name) });
  for (const [payload, match] of matches) people.set(getPersonKey(payload), describe(match));
  const rows = valid.map((row): MatchedRow => {
    const match = matches.get(row.payload);
    if (match) return { ...row, ...describe(match) };
    const key = getPersonKey(row.payload);
    const person = (key && people.get(key)) || { id: generateShortId(), matchId: "", matchName: "" };
    people.set(key, person);
    return { ...row, ...person };
  });
  const added = rows.filter(({ matchId }) => !matchId);
  return {
    fileName,
    total: sources.length,
    rows,
    updateCount: rows.length - added.length,
    newCount: new Set(added.map(({ id }) => id)).size,
    errors: read.filter(({ errors }) => errors.length > 0),
  };
}

/** Saving customers one by one would take an hour in an old store, and saving all at once would keep a sale waiting. */
const ROWS_AT_ONCE = 100;

/** Adds and updates customers, and deletes nobody. Returns false, after telling the person, when it ended halfway. */
export async function applyCustomerRestore(shell: CustomersShell, { rows }: CustomerRestorePreview): Promise<boolean> {
  if (!mayRestore(shell)) return false;
  const { many } = getCustomerWords(shell.restaurantMode);
  try {
    const customers = listRestoredCustomers(rows);
    for (let start = 0; start < customers.length; start += ROWS_AT_ONCE) {
      await shell.onPersistCustomers(customers.slice(start, start + ROWS_AT_ONCE));
    }
  } catch {
    shell.showNotification(`No se pudo restaurar la base de ${many}.`, "error");
    return false;
  }
  void noteRestore(shell, rows.length);
  shell.showNotification(`Base de ${many} restaurada con combinación segura.`);
  return true;
}

/** Joins several rows of one customer, since the last write would otherwise undo the earlier ones. */
function listRestoredCustomers(rows: readonly MatchedRow[]): Partial<CustomerRecord>[] {
  const now = new Date().toISOString();
  const customers = new Map<string, Partial<RestorePayload & CustomerRecord>>();
  for (const row of rows) {
    const earlier = customers.get(row.id);
    const first = row.matchId ? pickGivenFields(row) : { ...row.payload, createdAt: now };
    customers.set(row.id, { ...(earlier ? joinRows(earlier, row) : first), id: row.id, updatedAt: now });
  }
  return [...customers.values()];
}

/** Records the restoration for the administrators. Without a network there is no such record. */
async function noteRestore(
  { activeStoreId, selectedProfile, restaurantMode, onCloudRecordsWritten }: CustomersShell,
  count: number,
): Promise<void> {
  const now = getCloudTime();
  const log = {
    id: generateShortId(),
    storeId: activeStoreId,
    ...({ type: "customers_restore", status: "completed" } as const),
    profileId: selectedProfile.id,
    profileName: selectedProfile.name,
    description: `Restauración de ${getCustomerWords(restaurantMode).many}: ${count} filas procesadas.`,
    date: now,
    updatedAt: now,
  };
  try {
    await setNow(accountDoc("authorization_logs", log.id), log);
    onCloudRecordsWritten("authorization_logs", [log]);
  } catch (error) {
    console.warn("The restored customers have no entry in the log:", error);
  }
}
