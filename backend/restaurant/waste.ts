import { cutText, toText } from "../../src/core/rules/text";
import { toMenuId } from "../../src/goods/menu/menuId";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { getComponentItemKey } from "../../src/goods/stock/componentStock";
import { LONGEST_WASTE_NOTE, restaurantWasteReasons } from "../../src/restaurant/menu/wasteReasons";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import { moveStock } from "../stock/orderStock";
import { noteStockMovements, STOCK_MOVEMENTS } from "../stock/stockMovements";
import { tellDevices } from "../storeChanges";
import type { StaffAtWork } from "./openRestaurant";
import { openShelf } from "./restaurantOrders";

/**
 * Takes an ingredient that was thrown away off the stock, once for each form. If the form is sent again with other
 * values because no answer had arrived, these replace the earlier ones.
 */
export function recordWaste(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { account, place, draft, profile } = staff;
  const formId = readText(request, "idempotencyKey");
  const [groupId, quantity] = [readText(request, "groupId"), readNumber(request, "quantity")];
  if (!/^[\w-]{1,80}$/.test(formId)) throw new ServiceError("INVALID_ARGUMENT", "Falta la clave de la merma.");
  if (!(quantity > 0)) throw refuse("Escribe cuánto se perdió.");
  const reason = restaurantWasteReasons.find(({ value }) => value === request.reason)?.label ?? "Otro";

  // Colleagues read the form's id in the report of movements. Sending it again replaces nothing of somebody else's.
  const ownKey = `${place.storeId}-${profile.id}-${formId}`;
  // Older versions named no profile in the key.
  const olderKey = `${place.storeId}-${formId}`;
  const older = account.get(STOCK_MOVEMENTS, `${olderKey}-0`);
  const key = older?.changeId === formId && older.profileName === profile.name ? olderKey : ownKey;
  const noted = account.get(STOCK_MOVEMENTS, `${key}-0`);
  if (noted)
    moveComponent(
      staff,
      readText(noted, "productId"),
      readText(noted, "componentId"),
      -readNumber(noted, "difference"),
    );
  const before = findGroup(staff, groupId);
  const componentId = toMenuId(request.componentId);
  const component = before.componentItems?.find((item) => toMenuId(getComponentItemKey(item)) === componentId);
  if (!component) throw new ServiceError("NOT_FOUND", "Este insumo ya no está en el inventario.");
  moveComponent(staff, groupId, getComponentItemKey(component), -quantity);
  noteStockMovements(draft, place, {
    key,
    before,
    after: findGroup(staff, groupId),
    type: "waste",
    reference: reason,
    note: cutText(toText(request.note).trim(), LONGEST_WASTE_NOTE),
    profileName: profile.name,
    changeId: formId,
  });
  tellDevices(account, place.storeId, ["inventory"], { now: draft.now, reason: "restaurant-waste" });
  return { recorded: true };
}

function findGroup({ account, place }: StaffAtWork, groupId: string): InventoryProduct {
  const group = groupId ? account.get("inventory", groupId) : undefined;
  if (group?.storeId !== place.storeId) throw new ServiceError("NOT_FOUND", "Este grupo de insumos ya no existe.");
  return { ...group, id: groupId } as unknown as InventoryProduct;
}

const moveComponent = (staff: StaffAtWork, productId: string, componentId: string, delta: number): void =>
  moveStock(openShelf(staff), [{ productId, componentItemDeltas: [{ componentId, delta }] }]);
