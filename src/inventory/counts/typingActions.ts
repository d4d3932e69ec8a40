import type { ChosenResolution } from "./closeCount";
import type { InventoryVerificationRow } from "./countRows";
import { noteVerificationCount, recordVerificationCount, type VerificationResolution } from "./countSession";
import type { CountShell } from "./countShell";
import type { CountStore, TypedCount } from "./countState";

/** What somebody types for an item: the units on its shelf, a note, and what becomes of a difference. */
export function createTypingActions(store: CountStore, getShell: () => CountShell) {
  const { getState: get, setState: set } = store;
  const tell = (message: string, type?: "error") => getShell().showNotification(message, type);

  function type(productId: string, change: TypedCount): void {
    const { typed } = get();
    set({ typed: new Map(typed).set(productId, { ...typed.get(productId), ...change }) });
  }

  function forgetTyped(productId: string): void {
    const typed = new Map(get().typed);
    typed.delete(productId);
    set({ typed });
  }

  /**
   * Saves what was typed for an item. Without a new number only the note changes: the saved number must not be compared
   * with what has been left since.
   */
  function saveCount(row: InventoryVerificationRow): void {
    const { texts, inventoryItems } = getShell();
    const { typed, session: draft } = get();
    const { productId, product } = row;
    const { physicalStock: text = "", note = row.note } = typed.get(productId) ?? {};
    const isTyped = typed.get(productId)?.physicalStock !== undefined;
    const physicalStock = Number(text);
    if (isTyped ? !text.trim() || !(physicalStock >= 0) : row.physicalStock === "") {
      tell(texts.invalidPhysicalCount, "error");
      return;
    }
    const session = isTyped
      ? recordVerificationCount({ draft, product, inventoryItems, physicalStock, note })
      : noteVerificationCount(draft, productId, note);
    forgetTyped(productId);
    set({ session });
    const isCorrect = session.items[productId]?.status === "correct";
    if (isCorrect) dropResolution(productId);
    tell(isCorrect ? texts.correctCountNotice : texts.differenceNotice);
  }

  /** Saves a typed number as soon as somebody moves on to another item. */
  function leaveCount(row: InventoryVerificationRow): void {
    const typed = get().typed.get(row.productId);
    if (typed?.physicalStock === undefined) return;
    if (typed.physicalStock.trim()) saveCount(row);
    else forgetTyped(row.productId);
  }

  function resolve(row: InventoryVerificationRow, change: Partial<ChosenResolution>): void {
    const { resolutions } = get();
    const before = resolutions.get(row.productId) ?? {
      resolution: "pending" as VerificationResolution,
      note: row.note,
    };
    set({ resolutions: new Map(resolutions).set(row.productId, { ...before, ...change }) });
  }

  function dropResolution(productId: string): void {
    const resolutions = new Map(get().resolutions);
    resolutions.delete(productId);
    set({ resolutions });
  }

  return { type, saveCount, leaveCount, resolve };
}
