import { toFields } from "../../../src/core/rules/cloudValues";
import { digitsOnly } from "../../../src/core/rules/text";
import { hasRegisteredValue, isGeneralCustomer } from "../../../src/customers/customerList";
import {
  normalizeRestaurantCustomerProfile,
  type RestaurantCustomerProfile,
} from "../../../src/restaurant/diners/customerProfile";
import { isStoreDeleted } from "../../deletion/deletedStores";
import type { Draft } from "../../draft";
import { ServiceError } from "../../errors";
import { REMOVE_FIELD } from "../../fieldChanges";
import { accountTables, type FollowedChange, type Follower } from "../../followWrites";
import { readRowField } from "../../rowFields";
import { tellDevices } from "../../storeChanges";
import { toStoreKey } from "../../storePlace";
import type { Restaurant } from "../openRestaurant";

/** How a diner likes to eat, and the id of the last form that said so. */
interface StoredDiner {
  profile: RestaurantCustomerProfile;
  actionId: string;
}

/**
 * The table of what diners can't eat, which concerns their health. It is separate from the store's customers, which
 * every device of the store keeps and every sale copies. So nothing is left anywhere once diners withdraw their
 * consent. The rows are deleted with their store.
 */
export const DINER_TABLE = "restaurant-diners";

const toKey = (place: Restaurant["place"], customerId: string) => `${toStoreKey(place)}/${customerId}`;

/** Reads how a diner likes to eat. Earlier versions stored it with the customer. */
export function readDiner({ draft, place, account }: Restaurant, customerId: string): StoredDiner {
  const known = draft.get<StoredDiner>(DINER_TABLE, toKey(place, customerId));
  if (known) return known;
  const { restaurantProfile } = toFields(account.get("customers", customerId));
  return { profile: normalizeRestaurantCustomerProfile(restaurantProfile), actionId: "" };
}

export function keepDiner({ draft, place, account }: Restaurant, customerId: string, diner: StoredDiner): void {
  draft.set(DINER_TABLE, toKey(place, customerId), diner);
  if (!toFields(account.get("customers", customerId)).restaurantProfile) return;
  account.update("customers", customerId, { restaurantProfile: REMOVE_FIELD, updatedAt: draft.now });
  tellDevices(account, place.storeId, ["customers"], { now: draft.now, reason: "restaurant-diner" });
}

export function requireDiner({ account, place }: Restaurant, customerId: string): string {
  const customer = customerId ? account.get("customers", customerId) : undefined;
  if (customer?.storeId !== place.storeId || isGeneralCustomer({ ...customer, id: customerId })) {
    throw new ServiceError(
      "NOT_FOUND",
      "Este comensal no está en la nube. Si lo acabas de registrar, inténtalo otra vez.",
    );
  }
  return customerId;
}

/** Finds the diner of an order that names only a phone number. Empty if no registered customer has this number. */
export function findDinerByPhone({ account, place }: Restaurant, phone: unknown): string {
  // Customers are stored with their phone number, but without the country's prefix.
  const digits = digitsOnly(phone).slice(-10);
  if (!hasRegisteredValue(digits)) return "";
  return account.find("customers", { storeId: place.storeId, phone: digits })[0]?.[0] ?? "";
}

/** Deletes what is known of a diner when their customer record is deleted, since devices do that without a function. */
export const dinerFollower: Follower = {
  table: accountTables("customers"),
  problem: "What a deleted diner likes is still there",
  follow: (change, followed) => (followed.after ? undefined : change((draft) => forgetDiner(draft, followed))),
};

function forgetDiner(draft: Draft, { table, key, before, ownerUid }: FollowedChange): void {
  const place = { ownerUid, storeId: String((before && readRowField(table, before, "storeId")) ?? "") };
  const dinerKey = toKey(place, key);
  if (!draft.get(DINER_TABLE, dinerKey)) return;
  // The diners of a deleted store are deleted with it, and restored with it.
  if (!draft.get(table, key) && !isStoreDeleted(draft, place)) draft.delete(DINER_TABLE, dinerKey);
}
