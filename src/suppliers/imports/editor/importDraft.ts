import { IMPORT_STATUS } from "../importRecord";
import { buildImportCode } from "../normalizeImport";
import type { ImportDraft, ImportPanel } from "./importPanel";

/** Fields that nobody has filled in yet are empty texts, which count as 0. */
const IMPORT_EDITOR_DEFAULTS = {
  name: "",
  notes: "",
  status: IMPORT_STATUS.DRAFT,
  exchangeRate: {
    officialTrm: "",
    effectiveRate: "",
    manualOverride: false,
    bankSpreadType: "percentage",
    bankSpreadValue: "2.5",
  },
  costs: { costInputMode: "simple", allocationMethod: "fob_value" },
  items: [],
} satisfies Partial<ImportDraft>;

export function createImportDraft(storeId: string, importCount: number): ImportDraft {
  const now = new Date().toISOString();
  return {
    ...IMPORT_EDITOR_DEFAULTS,
    id: `import-${Date.now()}`,
    storeId,
    code: buildImportCode(now, importCount + 1),
    createdAt: now,
    updatedAt: now,
  };
}

/**
 * Changes fields of the draft. Does nothing when they already have these values, since some fields report a change when
 * they are merely left.
 */
export function changeImport({ store }: ImportPanel, change: Partial<ImportDraft>): void {
  const { draft } = store.getState();
  const isNews = Object.entries(change).some(([field, value]) => value !== draft[field as keyof ImportDraft]);
  if (isNews) store.setState({ draft: { ...draft, ...change } });
}
