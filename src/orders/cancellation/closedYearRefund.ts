import { getDocsFromServer, query, where } from "firebase/firestore";
import { ownerCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { Fields } from "../../core/rules/cloudValues";
import { getMadeToOrderDownPayment } from "../../core/rules/orderState";
import { mayAsStaff } from "../../core/rules/permissions";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import { getPaymentMethodAmount } from "../../sales/records/mixedPayment";
import { isRestaurantOrder } from "../../sales/records/restaurantOrder";
import type { CancellationShell } from "./cancellationShell";

/*
 * A drawer knows by its sales what went back to customers. The sale of an order from a closed year was deleted with it, so the
 * turn that gives that cash back notes it itself.
 */

/** The cash of an order that no drawer knows without its sale. Advances and payments of credit are still known. */
export function getCashOfClosedSale(order: Fields): number {
  const { paymentBreakdown, paymentMethod, total } = order;
  if (getMadeToOrderDownPayment(order).enabled === true) return 0;
  return getPaymentMethodAmount({ paymentBreakdown, paymentMethod, total }, "Efectivo");
}

/**
 * The turn that gives the money back, and can note it: the one that was chosen, or else that of whoever sold it. Only the administration changes somebody's turn: a cashier could make
 * up an old order, and keep its money. A turn that was forgotten when the store stopped working with them gives nothing.
 */
export function findRefundingTurn(
  order: Fields,
  turns: readonly StoreRow[],
  { activeStoreId, selectedProfile, isOnline, cashierMode }: CancellationShell["settings"],
  giverId = "",
): StoreRow | undefined {
  const mayNote = mayAsStaff(selectedProfile, "settings_manage", "profiles_manage", "discounts_approve");
  if (!cashierMode || !isOnline || !mayNote || !isSoldAtTill(order)) return undefined;
  return turns.find(
    ({ id, storeId, status, profileId }) =>
      storeId === activeStoreId && status === "open" && (giverId ? id === giverId : profileId === order.profileId),
  );
}

/**
 * Whether the order and its sale were made in one step, by the same person. Other sales lie in no drawer, and an order that
 * a sale got later can name somebody else.
 */
function isSoldAtTill(order: Fields): boolean {
  const { saleId, clientMutationId, createdAt, enteredAt, date } = order;
  const isOfOneStep = firstText(saleId) !== "" && saleId === clientMutationId;
  return isOfOneStep && createdAt === firstText(enteredAt, date) && !isRestaurantOrder(order);
}

/** Finds it among those that the cloud has open right now. */
export async function readRefundingTurn(
  order: Fields,
  { settings }: Pick<CancellationShell, "settings">,
  giverId?: string,
): Promise<StoreRow | undefined> {
  if (getCashOfClosedSale(order) === 0) return undefined;
  const open = [where("storeId", "==", settings.activeStoreId), where("status", "==", "open")];
  const turns = query(ownerCollection(settings.shippingOwnerUid, "shifts"), ...open);
  const { docs } = await awaitCloudWrite(() => getDocsFromServer(turns));
  return findRefundingTurn(
    order,
    docs.map((turn) => ({ ...turn.data(), id: turn.id })),
    settings,
    giverId,
  );
}
