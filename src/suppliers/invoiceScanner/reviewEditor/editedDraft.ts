import { useEffect, useState } from "react";
import { createStore, type StoreApi } from "zustand/vanilla";
import type { InvoiceDraftLine } from "../../invoiceReader/draftLine";
import { normalizeInvoiceDraftLine } from "../../invoiceReader/draftLine";
import { type InvoiceDraft, normalizeInvoiceDraft } from "../../invoiceReader/invoiceDraft";
import type { InvoiceReviewTexts } from "../scannerTexts";

/** An invoice that is being edited. An emptied amount is null, even where a finished draft has 0. */
export interface EditedInvoiceDraft extends Omit<InvoiceDraft, "lines" | "totals"> {
  lines: readonly EditedInvoiceLine[];
  totals: Record<keyof InvoiceDraft["totals"], number | null>;
}

export interface EditedInvoiceLine extends Omit<InvoiceDraftLine, "discount" | "tax"> {
  discount: number | null;
  tax: number | null;
}

/** The store of the form. Each part selects what it shows, so that typing redraws only its own line. */
export type EditedDraftStore = StoreApi<EditedInvoiceDraft>;

/** The props of every part of the form. */
export interface EditedPartProps {
  store: EditedDraftStore;
  texts: InvoiceReviewTexts;
  disabled: boolean;
  restaurantMode: boolean;
}

/**
 * Returns the store of the edited draft. It is kept as long as `draft` is the same object. A new one starts a new
 * store, without what was typed before.
 */
export function useEditedDraft(draft: InvoiceDraft, onChange?: (edited: EditedInvoiceDraft) => void): EditedDraftStore {
  const [editing, setEditing] = useState(() => startEditing(draft));
  if (editing.draft !== draft) setEditing(startEditing(draft));
  const { store } = editing;
  useEffect(() => onChange && store.subscribe(onChange), [store, onChange]);
  return store;
}

function startEditing(draft: InvoiceDraft): { draft: InvoiceDraft; store: EditedDraftStore } {
  return { draft, store: createStore<EditedInvoiceDraft>(() => normalizeInvoiceDraft(draft)) };
}

export function changeTotals(store: EditedDraftStore, fields: Partial<EditedInvoiceDraft["totals"]>): void {
  store.setState(({ totals }) => ({ totals: { ...totals, ...fields } }));
}

export function changeLine(store: EditedDraftStore, id: string, fields: Partial<EditedInvoiceLine>): void {
  store.setState(({ lines }) => ({ lines: lines.map((line) => (line.id === id ? { ...line, ...fields } : line)) }));
}

export function removeLine(store: EditedDraftStore, id: string): void {
  store.setState(({ lines }) => ({ lines: lines.filter((line) => line.id !== id) }));
}

export function addManualLine(store: EditedDraftStore): void {
  store.setState(({ lines }) => ({ lines: [...lines, createManualInvoiceLine()] }));
}

/** Creates a line for a product that the reader has missed. */
function createManualInvoiceLine(): InvoiceDraftLine {
  const chance = Math.random().toString(36).slice(2, 8);
  return normalizeInvoiceDraftLine({
    id: `manual-${Date.now().toString(36)}-${chance}`,
    quantity: 1,
    source: "manual",
  });
}
