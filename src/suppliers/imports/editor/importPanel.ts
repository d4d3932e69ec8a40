import type { StoreApi } from "zustand/vanilla";
import type {
  ImportActivityLog,
  ImportCosts,
  ImportExchangeRate,
  ImportInventoryTransfer,
  ImportItem,
  ImportReceipt,
  ImportRecord,
  ImportStatus,
  Typed,
} from "../importRecord";
import type { ImportsShell } from "../importsShell";
import type { ImportRecordInput } from "../normalizeImport";
import type { ImportReceiptInput } from "../receiptStore";
import type { ItemEditing } from "./itemDraft";

/** What every part of the page gets. Each selects what it shows, so that a letter redraws its own field alone. */
export interface ImportPartProps {
  panel: ImportPanel;
  /** For what is drawn: a new one comes whenever the store's products change. */
  shell: ImportsShell;
}

export interface ImportPanel {
  store: StoreApi<ImportPanelState>;
  /** For what is done: the newest. */
  getShell: () => ImportsShell;
}

export interface ImportPanelState {
  /** Newest first. Undefined until the device has read them. */
  imports: readonly ImportRecord[] | undefined;
  isEditorOpen: boolean;
  step: ImportStep;
  /** The import in the editor, or the last that was in it. */
  draft: ImportDraft;
  /** The same as it is saved, and the very same until somebody edits it. Null while it is new. */
  opened: ImportRecord | null;
  /** The product that is being typed, over the editor. */
  itemEditing: ItemEditing | null;
  /** The same, from before the page was closed in the middle of it. */
  keptItem: ItemEditing["draft"] | null;
  /** What came in, as it is typed. It has no id until it is registered. */
  receipt: ImportReceiptInput;
  /** The very same while what somebody typed in it isn't registered. */
  typedReceipt: ImportReceiptInput | null;
  /** Of the import in the editor, the last that was worked on first. */
  receipts: readonly ImportReceipt[];
  /** What happened to the import, the last first. */
  activity: readonly ImportActivityLog[];
  /** One thing at a time. */
  busy: ImportTask | "";
  /** An import whose goods are here, and can become products. */
  offer: ImportOffer | null;
}

export type ImportStep = "summary" | "rate" | "items" | "costs" | "profit" | "agent" | "status";
export type ImportTask = "save" | "receipt" | "inventory" | "reverse" | "agent_pdf" | "inventory_choice";

/** An import under somebody's hands: what is typed stays as it is typed until it counts. */
export interface ImportDraft extends ImportRecordInput {
  id: string;
  storeId: string;
  name: string;
  code: string;
  status: ImportStatus;
  createdAt: string;
  notes: string;
  exchangeRate: Typed<ImportExchangeRate>;
  costs: Typed<ImportCosts>;
  items: readonly ImportItem[];
  inventoryTransfer?: ImportInventoryTransfer | null;
}

export interface ImportOffer {
  importRecord: ImportRecord;
  receipts: readonly ImportReceipt[];
}
