/*
 * Takes a submitted form through its checks and then books the units, either as components or as
 * stock of the product itself. Own stock is saved as a patch built on the product of that moment,
 * then logged and announced with a button that takes it back. The undo saves the reversing patch
 * through the same saver and logs it as a movement of its own. Refusals and failures reach the
 * person as notices, while open questions go back to the caller as the outcome.
 */
import { generateShortId } from "../../../core/rules/codes";
import { productMatchesCode } from "../../../core/rules/productCodes";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { findProductByCode } from "../../../goods/stock/findProduct";
import type { Notification, ShowNotification } from "../../../ui/feedback/notification";
import { type SaveStockChange, type StockChange, StockNotSavedYet } from "../saveStockChange";
import {
  type AddedStock,
  buildAddedStockPatch,
  buildUndoPatch,
  findIntakeFault,
  findIntakeQuestion,
  INVALID_PRICE,
  type IntakeQuestion,
  listGivenCodes,
  readAddedStock,
} from "./addedStock";
import { type AddStockForm, findChosenVariant, isReceivedInComponents } from "./addStockForm";
import { noteIntake } from "./intakeMovement";
import { type ComponentReceiver, receiveComponents } from "./receiveComponents";
import { requireSameStockState } from "./stockState";

export interface AddStockShell extends ComponentReceiver {
  canEdit: boolean;
  restaurantMode: boolean;
  saveStockChange: SaveStockChange;
  /** Offers to open the product that already has the given code. */
  askToOpen: (codeOwner: InventoryProduct) => void;
  showNotification: ShowNotification;
}

/**
 * The outcome of the form: the units were added, the person was told why not, or they have to answer a question first.
 */
type IntakeOutcome = "added" | "refused" | IntakeQuestion;

const UNDO_MS = 10_000;

/** Adds the units to the stock. If a question is open, the same form is submitted again with the answer. */
export async function submitAddStock(
  product: InventoryProduct,
  form: AddStockForm,
  shell: AddStockShell,
): Promise<IntakeOutcome> {
  const { canEdit, restaurantMode, showNotification } = shell;
  // Returns the outcome together with showing the notice, so that a check can end the submission
  // in one statement.
  const refuse = (message: string) => {
    showNotification(message, "error");
    return "refused" as const;
  };
  if (!canEdit) return refuse("Tu perfil no puede editar inventario.");
  const fault = findIntakeFault(product, form, restaurantMode);
  if (fault) return refuse(fault);

  const variant = findChosenVariant(product, form.variantId);
  const isMadeOfComponents = isReceivedInComponents(product, variant);
  // Finished units that arrive as components skip the questions and the code checks, since their
  // price and codes aren't touched.
  if (!isMadeOfComponents) {
    // Portions have no price of their own, so a restaurant is asked nothing, not even about codes.
    // The two code checks below still apply to it.
    const question = restaurantMode ? undefined : findIntakeQuestion(product, form);
    // With a mode chosen, "price" can only mean that the typed amounts are invalid. The notice
    // says so, but the outcome stays "price" because the return value of `refuse` isn't used.
    if (question === "price" && form.priceMode) refuse(INVALID_PRICE);
    if (question) return question;
    if (isCodeOfOtherVariant(product, form)) {
      return refuse("Ese código ya está asignado a una variable de este producto.");
    }
    const codeOwner = findCodeOwner(product, form, shell);
    if (codeOwner) {
      shell.askToOpen(codeOwner);
      return "refused";
    }
  }
  try {
    // Both ways are awaited inside the `try`. Without the `await`, a rejection would pass the
    // `catch` by and the person would get no notice.
    await (isMadeOfComponents
      ? receiveComponents(product, form, shell)
      : addStock(product, readAddedStock(product, form, restaurantMode), shell));
    return "added";
  } catch (error) {
    return refuse((error as Error).message);
  }
}

/** Returns whether another variant has the code. A scan at the counter could then sell either of the two. */
function isCodeOfOtherVariant(product: InventoryProduct, form: AddStockForm): boolean {
  const others = getSelectableVariants(product).filter((variant) => getVariantKey(variant) !== form.variantId);
  return listGivenCodes(form).some(({ code }) => others.some((variant) => productMatchesCode(variant, code)));
}

/**
 * With several codes, the first one that belongs to another product decides which product is
 * offered.
 */
function findCodeOwner(product: InventoryProduct, form: AddStockForm, { inventory }: AddStockShell) {
  const owners = listGivenCodes(form).map(({ code }) => findProductByCode(inventory, code, product.id));
  return owners.find((owner) => owner !== undefined);
}

async function addStock(product: InventoryProduct, added: AddedStock, shell: AddStockShell): Promise<void> {
  const { restaurantMode, saveStockChange, showNotification } = shell;
  // Made once, outside the callback, so the lot keeps its id and time however often the patch is
  // built.
  const origin = { lotId: generateShortId(), createdAt: new Date().toISOString() };
  const change = await saveStockChange(product, (current) => {
    // A kept price was read from `product` when the form was submitted. If the stock or prices
    // have changed since, the lot could come in at an outdated price, so the intake stops here.
    requireSameStockState(current, product);
    return buildAddedStockPatch(current, added, origin);
  });
  const changeId = change.after.localFirst?.clientMutationId;
  // Logged only after the save has succeeded, so a failed intake leaves no movement in the report.
  noteIntake(shell, change, { type: "manual_stock_entry", reference: "Agregar stock", changeId });
  const notice = restaurantMode ? "Disponibilidad actualizada" : "Stock agregado";
  showNotification(notice, "success", offerUndo(change, shell));
}

const offerUndo = (change: StockChange, shell: AddStockShell): Notification["action"] => ({
  label: "DESHACER",
  durationMs: UNDO_MS,
  onClick: () => takeBack(change, shell),
});

/**
 * Starts from the product as the intake left it. If that was 8 units and one has been sold, the
 * comparison with `after` throws and the stock stays at 7.
 */
async function takeBack(change: StockChange, shell: AddStockShell) {
  const { before, patch, after } = change;
  const { restaurantMode, saveStockChange, showNotification } = shell;
  let undone: StockChange;
  try {
    undone = await saveStockChange(after, (current) => {
      requireSameStockState(current, after);
      return buildUndoPatch(before, patch);
    });
  } catch (error) {
    const { message } = error as Error;
    // Only a save that can still succeed later gets the button again. After other errors, such as
    // a changed stock, another press would meet the same obstacle.
    if (!(error instanceof StockNotSavedYet)) return showNotification(message, "error");
    // This notice takes the place of the one with the button.
    return showNotification(message, "error", offerUndo(change, shell));
  }
  const changeId = undone.after.localFirst?.clientMutationId;
  const kind = { type: "manual_stock_entry_reversal", reference: "Deshacer entrada de stock", changeId } as const;
  // `undone` runs from the stock with the units to the stock without them, so the logged
  // difference is negative, for example 8 to 5 as -3.
  noteIntake(shell, undone, kind);
  showNotification(restaurantMode ? "Disponibilidad restaurada" : "Stock restaurado");
}
