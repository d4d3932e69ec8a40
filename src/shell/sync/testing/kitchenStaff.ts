import { restaurantClient } from "../../../core/backend/backendClients";
import { keepOperationsCopy } from "../../../restaurant/operations/refreshActions";
import { findRestaurantStaffPreset } from "../../../restaurant/staff/staffPresets";
import { operationActions, tableService } from "../../actions/restaurantOperations";
import { useRestaurantOperations } from "../../state/restaurant";
import { useSession } from "../../state/session";
import { getActiveStoreId } from "../../state/storeViews";
import { listRestaurantOrders } from "./kitchen";

/** Somebody opens the device with their PIN. Who has no job there manages the restaurant. */
export function workAs({ id, name, preset = "" }: { id: string; name: string; preset?: string }): void {
  const { activeStoreId: storeId } = useSession.getState();
  const { role, permissions = [] } = findRestaurantStaffPreset(preset) ?? { role: "master" };
  useSession.setState({ selectedProfile: { id, name, storeId, role, permissions: [...permissions] } });
}

/** A dish that ran out leaves its order, unless some was left. */
export async function settleMissing(orderId: string, isThereMore: boolean): Promise<boolean> {
  const order = listRestaurantOrders().find(({ id }) => id === orderId);
  const line = order?.items.find(({ kitchen }) => kitchen.status === "missing");
  if (!order || !line) return false;
  const { onLineUpdate, onRemoveMissingLine } = operationActions;
  return isThereMore ? onLineUpdate(order, line, "requeue") : onRemoveMissingLine(order, line);
}

/** A waiter's ticket for any table. Where the cloud doesn't answer, the phone keeps it. */
export async function sendTableOrder(name: string, productIds: readonly string[]): Promise<string> {
  const [table] = useRestaurantOperations.getState().operations.tables;
  const outcome = await tableService.sendTicket({
    idempotencyKey: name,
    orderNote: name,
    guestCount: 2,
    tableId: table?.id ?? "",
    tableLabel: "",
    takenAt: new Date().toISOString(),
    accountId: table?.accountId ?? "",
    items: productIds.map((productId) => ({
      productId,
      cartKey: productId,
      name: productId,
      quantity: 1,
      variantId: "",
      addonIds: [],
      note: "",
      seatLabel: "",
    })),
  });
  return outcome.kind === "refused" ? outcome.reason : outcome.kind;
}

/** What the window of the tables says of one: "Listos 1/2: Ajiaco Lista, Trucha Faltante (No llegó)". */
export async function describeTable(name: string): Promise<string> {
  const { tables } = await tableService.listTables();
  const { openOrders = [], dishProgress } = tables.find((table) => table.name === name) ?? {};
  const dishes = openOrders
    .flatMap(({ items }) => items)
    .map(({ productName, state }) => {
      const reason = state?.missingReason && `(${state.missingReason})`;
      return [productName, state?.label, reason].filter(Boolean).join(" ");
    });
  return `${dishProgress}: ${dishes.join(", ")}`;
}

/** The guest wants more or less of a dish that nobody has begun. */
export async function correctDish(orderId: string, dish: string, quantity: number, reason: string): Promise<void> {
  const line = listRestaurantOrders()
    .find(({ id }) => id === orderId)
    ?.items.find(({ name }) => name === dish);
  const { authUser, selectedProfile, activeStoreId: storeId } = useSession.getState();
  const place = { ownerUid: authUser?.uid, storeId, profileId: selectedProfile?.id };
  await restaurantClient.restaurantStaffCorrectOrder({ ...place, orderId, lineId: line?.lineId, quantity, reason });
}

/** What the page does soon after each change, and before it is closed. */
export function keepOrders(): Promise<void> {
  const session = useSession.getState();
  const scope = { storeId: getActiveStoreId(session), profileId: session.selectedProfile?.id ?? "" };
  return keepOperationsCopy(scope, useRestaurantOperations.getState());
}
