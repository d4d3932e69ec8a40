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

/** The props of every part of the page. Each part selects only what it shows, so typing redraws one field alone. */
export interface ImportPartProps {
  panel: ImportPanel;
  /** The shell to render from. It is replaced whenever the store's products change. */
  shell: ImportsShell;
}

export interface ImportPanel {
  store: StoreApi<ImportPanelState>;
  /** Returns the current shell, for use in actions. */
  getShell: () => ImportsShell;
}

export interface ImportPanelState {
  /** The store's imports, newest first. Undefined until the device has read them. */
  imports: readonly ImportRecord[] | undefined;
  isEditorOpen: boolean;
  step: ImportStep;
  /** The import in the editor, or the last one that was in it. */
  draft: ImportDraft;
  /** The saved version of `draft`, and the same object until somebody edits it. Null for a new import. */
  opened: ImportRecord | null;
  /** The product that is being edited in its own window. Null when that is closed. */
  itemEditing: ItemEditing | null;
  /** A product that was being edited when the page closed. */
  keptItem: ItemEditing["draft"] | null;
  /** The receipt as it is typed. It has no id until it is registered. */
  receipt: ImportReceiptInput;
  /** The same object as `receipt` while it has changes that aren't registered. */
  typedReceipt: ImportReceiptInput | null;
  /** The receipts of the import in the editor, the last changed first. */
  receipts: readonly ImportReceipt[];
  /** The history of the import in the editor, newest first. */
  activity: readonly ImportActivityLog[];
  /** The task that is running. Only one runs at a time. */
  busy: ImportTask | "";
  /** An import whose goods have arrived and can become products. */
  offer: ImportOffer | null;
}

export type ImportStep = "summary" | "rate" | "items" | "costs" | "profit" | "agent" | "status";
export type ImportTask = "save" | "receipt" | "inventory" | "reverse" | "agent_pdf" | "inventory_choice";

/** An import that is being edited. What was typed stays unchanged until it is used for a calculation or saved. */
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
