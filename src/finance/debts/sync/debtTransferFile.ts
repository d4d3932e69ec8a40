import { isRecord, toFields } from "../../../core/rules/cloudValues";
import { generateShortId } from "../../../core/rules/codes";
import { toText } from "../../../core/rules/text";
import type { DebtSection } from "../debtPanel";
import type { DebtTransferItem, FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { normalizeDebtSection } from "./debtStorage";

/** The file in which debts travel to another store or device. */
interface DebtTransferFile {
  format: typeof DEBT_TRANSFER_FORMAT;
  version: number;
  exportedAt: string;
  /** The side that they were exported from. */
  section: DebtSection;
  items: DebtTransferItem[];
}

const DEBT_TRANSFER_FORMAT = "quorvi_finance_debts_transfer";
const DEBT_TRANSFER_VERSION = 1;
export const DEBT_TRANSFER_MIME_TYPE = "application/vnd.quorvi.credits+json";
export const DEBT_TRANSFER_ACCEPT = [
  ...[".quorvicreditos", ".quorvicreditos.json", DEBT_TRANSFER_MIME_TYPE, "application/json", "text/plain"],
].join(",");

/** Named by the UTC time, so that devices in different time zones agree on it. */
export function buildDebtTransferFilename(section: DebtSection): string {
  const minute = new Date().toISOString().replace(/\D/g, "").slice(0, 12);
  return `quorvi-${section === "charges" ? "cobros" : "creditos"}-${minute}.quorvicreditos`;
}

export const buildDebtTransferFile = (
  records: readonly FinanceDebtRecord[],
  section: DebtSection,
): DebtTransferFile => ({
  format: DEBT_TRANSFER_FORMAT,
  version: DEBT_TRANSFER_VERSION,
  exportedAt: new Date().toISOString(),
  section: normalizeDebtSection(section),
  items: records.map((record) => toDebtTransferItem(record, record.id)),
});

function toDebtTransferItem(source: unknown, sourceId: string): DebtTransferItem {
  const { id: _, storeId: __, cloudUpdatedAt: ___, ...item } = normalizeFinanceDebt(source, "");
  return { ...item, sourceId };
}

/** More than a device could keep anyway; reading them would only freeze the browser. */
const MOST_DEBTS = 500;

/** Throws for any other file. Debts are normalised, so that each can be shown whoever wrote the file. */
export function parseDebtTransferFile(text: string): DebtTransferFile {
  const { format, version, exportedAt, section, items } = toFields(JSON.parse(text));
  if (format !== DEBT_TRANSFER_FORMAT || !Array.isArray(items)) throw new Error("invalid_debt_transfer_format");
  if (items.length > MOST_DEBTS) throw new Error("debt_transfer_too_large");
  return {
    format,
    version: Number(version) || DEBT_TRANSFER_VERSION,
    exportedAt: toText(exportedAt),
    section: normalizeDebtSection(section),
    items: items.filter(isRecord).map((item) => cutName(toDebtTransferItem(item, toText(item.sourceId)))),
  };
}

const LONGEST_NAME = 120;

/** The name heads every window of the debt: an endless one would leave no room for anything else. */
const cutName = (item: DebtTransferItem): DebtTransferItem => ({ ...item, name: item.name.slice(0, LONGEST_NAME) });

/** Creates a new debt of this store each time, even if the same file was imported before. */
export function importDebtTransferItem(
  { sourceId: _, ...item }: DebtTransferItem,
  { storeId, direction = "debt" }: { storeId: string; direction?: FinanceDebtRecord["direction"] },
): FinanceDebtRecord {
  const now = new Date().toISOString();
  const id = `debt-${generateShortId()}`;
  return normalizeFinanceDebt({ ...item, id, direction, createdAt: now, updatedAt: now, cloudUpdatedAt: "" }, storeId);
}
