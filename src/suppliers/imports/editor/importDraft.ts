import { IMPORT_STATUS } from "../importRecord";
import { buildImportCode } from "../normalizeImport";
import type { ImportDraft, ImportPanel } from "./importPanel";

/** What nobody has typed yet is empty, and counts as nothing. */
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

/** A field that says what it said before, as some do when they are left, changes nothing. */
export function changeImport({ store }: ImportPanel, change: Partial<ImportDraft>): void {
  const { draft } = store.getState();
  const isNews = Object.entries(change).some(([field, value]) => value !== draft[field as keyof ImportDraft]);
  if (isNews) store.setState({ draft: { ...draft, ...change } });
}
