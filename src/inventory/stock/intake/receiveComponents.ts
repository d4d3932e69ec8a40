/*
 * Books finished units as the components they consist of. The plan is worked out from the whole
 * inventory, handed to the queue, and only after the queue has accepted it are the movements
 * logged and the person told. Every failure leaves as a rejection, which `submitAddStock` shows as
 * a notice.
 */
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { type ComponentStockIntakeUpdate, planComponentStockIntake } from "../../../goods/stock/componentStockIntake";
import type { ShowNotification } from "../../../ui/feedback/notification";
import type { AddStockForm } from "./addStockForm";
import { type IntakeAuthor, noteReceivedComponents } from "./intakeMovement";

interface ReceivedComponents {
  product: InventoryProduct;
  variantId: string;
  quantity: number;
  updates: readonly ComponentStockIntakeUpdate[];
}

export interface ComponentReceiver extends IntakeAuthor {
  /** All products of the store, including component groups. */
  inventory: readonly InventoryProduct[];
  queueComponentStockIntake: (received: ReceivedComponents) => Promise<{ queued: boolean; changeId?: string }>;
  showNotification: ShowNotification;
}

/** Takes in finished units as the components that they are made of. Rejects with a message for the person. */
export async function receiveComponents(
  product: InventoryProduct,
  form: Pick<AddStockForm, "variantId" | "quantity">,
  receiver: ComponentReceiver,
): Promise<void> {
  const { inventory: inventoryItems, queueComponentStockIntake, showNotification } = receiver;
  const received = { product, variantId: form.variantId, quantity: Number(form.quantity) };
  // Planning stays outside the `catch` below, so an error thrown here reaches the caller with its
  // own message.
  const updates = planComponentStockIntake({ ...received, inventoryItems, createdAt: new Date().toISOString() });
  // A rejected call ends up as undefined after it is logged. The check below then treats it like
  // `queued: false`, and the person reads the same message for both.
  const answer = await queueComponentStockIntake({ ...received, updates }).catch((error: unknown) => {
    console.error("Received components could not be kept:", error);
  });
  if (!answer?.queued) throw new Error("No se pudo guardar el ingreso de componentes.");
  const { changeId } = answer;
  noteReceivedComponents(receiver, updates, { reference: "Ingreso de producto compuesto", changeId });
  showNotification("Producto compuesto ingresado; sus componentes se actualizaron.");
}
