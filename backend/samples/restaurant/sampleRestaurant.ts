/*
 * Builds a whole sample restaurant in an account: the store, its products, profiles and payments,
 * and then an evening in progress with tables, orders, calls, events and guests. The slow work,
 * such as sending photos and hashing the PIN, is done first, and the records are then written in a
 * single database change. The order of the writes matters, since the store must exist before the
 * restaurant can be found, and orders look up both products and tables.
 */
import { normalizeSaleItem } from "../../../src/sales/records/saleItems";
import { addTime } from "../../chance";
import { isStoreDeleted } from "../../deletion/deletedStores";
import type { RunChange } from "../../draft";
import type { PlainRecord } from "../../firestore/values";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import { findRestaurant, type Restaurant } from "../../restaurant/openRestaurant";
import {
  addRestaurantOrder,
  changeRestaurantOrder,
  findRestaurantOrder,
  keepKitchenStates,
  returnOrderStock,
} from "../../restaurant/restaurantOrders";
import { SERVICE_REQUESTS } from "../../restaurant/serviceRequests";
import { describePlace, findTableByCode, TABLE_COLLECTION } from "../../restaurant/tables";
import type { SecretBox } from "../../secretBox";
import { addSamplePayments } from "../payments";
import { hashSamplePin } from "../pin";
import { createSampleCategories, createSampleProducts } from "../products";
import { toSampleId } from "../sampleId";
import { type FilePlaces, sendPhotos } from "../sentPhotos";
import { addSampleDiners } from "./diners";
import { calls, cookLine, type EveningCall, type EveningOrder, evening } from "./evening";
import { addSampleEvents } from "./events";
import { addSampleGuests } from "./guests";
import { menuGoods } from "./menu";
import { sampleRestaurantSettings, sampleTables } from "./settings";
import { createStaffProfiles, restaurantStaff } from "./staff";

export const SAMPLE_RESTAURANT_ID = "el-fogon";
const MINUTE_MS = 60_000;

/**
 * Adds a restaurant in the middle of an evening to an account, once. It is added to the account's other stores. In a
 * new account, where it is alone, it is the store that opens.
 */
export async function addSampleRestaurant(
  database: { change: RunChange; secrets: SecretBox },
  owner: { uid: string; name: string; email: string },
  files?: FilePlaces,
): Promise<void> {
  const { uid, name, email } = owner;
  // One timestamp is shared by the store, its products and its profiles.
  const stamp = { storeId: SAMPLE_RESTAURANT_ID, createdAt: new Date().toISOString() };
  const dishes = createSampleProducts(menuGoods, stamp);
  // Without `files` the products keep the drawings they were made with, and `keepPhotos` stays
  // undefined.
  const { products, keepPhotos } = files ? await sendPhotos(dishes, files) : { products: dishes };
  // The hash is awaited here because the callback of the change below is synchronous.
  const pinHash = await hashSamplePin();
  await database.change((draft) => {
    const { createdAt } = stamp;
    const place = { ownerUid: uid, storeId: SAMPLE_RESTAURANT_ID };
    const [root, account] = [new PlainDocuments(draft, ""), new PlainDocuments(draft, accountDataPath(uid))];
    // Leaves before the first write if the owner has deleted this store or already has it, so
    // repeated calls neither bring it back nor reset it.
    if (isStoreDeleted(draft, place) || account.get("stores", SAMPLE_RESTAURANT_ID)) return;
    // An existing user record is left alone, so an account with other stores keeps the `storeId`
    // it had.
    if (!account.get("users", uid)) {
      account.set("users", uid, { uid, role: "master", storeId: SAMPLE_RESTAURANT_ID, name, email, createdAt });
    }
    account.set("stores", SAMPLE_RESTAURANT_ID, {
      id: SAMPLE_RESTAURANT_ID,
      name: "El Fogón",
      businessType: "restaurant",
      address: sampleRestaurantSettings.location.address,
      primaryColor: "#b45309",
      countryCode: "CO",
      countryName: "Colombia",
      currencyCode: "COP",
      currencySymbol: "$",
      catalogEnabled: true,
      catalogWhatsapp: "3094410000",
      catalogCategories: createSampleCategories(menuGoods, createdAt),
      createdAt,
      restaurant: sampleRestaurantSettings,
    });
    // The inventory has to be filled before the evening's orders, which read names, prices and
    // addons from it.
    for (const product of products) account.set("inventory", product.id, { ...product });
    keepPhotos?.(draft, owner);
    const common = { ...stamp, credentialUpdatedAt: createdAt };
    // The owner's profile gets no `pinHash`, unlike those of the staff below.
    account.set("profiles", "fogon-owner", { ...common, name, role: "master", isOwner: true });
    for (const { id, ...profile } of createStaffProfiles({ ...common, pinHash })) account.set("profiles", id, profile);
    addSamplePayments(draft, database.secrets, { root, account, ...place });
    // The lookup reads the store written above through the same draft, so it can't be moved up.
    const restaurant = findRestaurant(draft, place);
    if (restaurant) fillRestaurant(restaurant, root);
  });
}

/**
 * Adds everything that happens in the restaurant. The tables come first, because orders and calls
 * find theirs by code.
 */
function fillRestaurant(restaurant: Restaurant, root: PlainDocuments): void {
  // Relies on the waiter being the first entry of `restaurantStaff`.
  const [waiter] = restaurantStaff;
  // Collects the table codes of orders still in progress. An order without a table adds
  // `undefined`, which equals no table code.
  const taken = new Set(evening.filter(({ restaurantStatus }) => !isOver(restaurantStatus)).map(({ at }) => at));
  for (const table of sampleTables) {
    const isTaken = taken.has(table.tableCode);
    // Tables live in a root collection and not under the account, so each record carries the owner
    // and store from `place`.
    root.set(TABLE_COLLECTION, restaurant.draft.newId(), {
      ...restaurant.place,
      ...table,
      active: true,
      ...(isTaken && { assignedProfileId: waiter.id, assignedProfileName: waiter.name, declaredGuestCount: 2 }),
    });
  }
  for (const order of evening) addEveningOrder(restaurant, order);
  for (const call of calls) addCall(restaurant, call);
  addSampleEvents(restaurant);
  addSampleDiners(restaurant);
  addSampleGuests(restaurant);
}

function addCall({ draft, account, place }: Restaurant, { at, requestType, minutesAgo }: EveningCall): void {
  // A call from a code that no table has is skipped without an error.
  const table = findTableByCode(draft, place, at);
  if (!table) return;
  // The id is made from the request type, so a second call of the same type would replace the
  // first.
  account.set(SERVICE_REQUESTS, `fogon-${requestType}`, {
    storeId: place.storeId,
    tableId: table.id,
    tableCode: table.tableCode,
    tableLabel: table.label,
    requestType,
    status: "open",
    createdAt: addTime(draft.now, -minutesAgo * MINUTE_MS),
  });
}

const isOver = (status: string) => status === "closed" || status === "canceled";

/**
 * Adds one order in two steps: it is first stored with its lines, and then its lines get their
 * kitchen states. Optional fields are spread only when their source is set, so an `inMinutes` of 0
 * would leave the order unscheduled. A paid order counts as paid in cash once it is over.
 */
function addEveningOrder(restaurant: Restaurant, ordered: EveningOrder): void {
  const { draft, account, place } = restaurant;
  // What remains in `details` is written to the order as it is, including `restaurantStatus`; the
  // fields taken out here need converting first.
  const { id, minutesAgo, at, inMinutes, isPaid, servings, ...details } = ordered;
  const { restaurantPromisedPrepMinutes: promisedMinutes } = details;
  const createdAt = addTime(draft.now, -minutesAgo * MINUTE_MS);
  // Orders without a table code, or with an unknown one, get no table fields.
  const table = at ? findTableByCode(draft, place, at) : undefined;
  const lines = servings.map(({ dish, quantity = 1, addons = [], guestName, notes }) => {
    const productId = toSampleId(dish);
    const product = account.get("inventory", productId);
    // The id and quantity come after the product's fields, so they win over fields of the same
    // name.
    return { ...orderDish({ ...product, id: productId, quantity }, addons), guestName, notes };
  });
  addRestaurantOrder(restaurant, {
    id,
    lines,
    details: {
      ...details,
      date: createdAt,
      createdAt,
      ...(table && describePlace(table)),
      ...(inMinutes && { scheduledFor: addTime(draft.now, inMinutes * MINUTE_MS) }),
      ...(promisedMinutes && { restaurantPromisedAt: addTime(createdAt, promisedMinutes * MINUTE_MS) }),
      ...(isPaid && { paid: true, paymentMethod: isOver(details.restaurantStatus) ? "Efectivo" : "Wompi" }),
    },
  });
  // The order is read back because the next step works on the lines as they were stored, not as
  // they were passed in.
  const { stored, order } = findRestaurantOrder(restaurant, id);
  // Lines and servings are paired by position, so storing must keep their number and order. The
  // clock is the draft's, so cooking times agree with `createdAt`.
  const cooked = order.items.map((line, position) =>
    cookLine(line, ordered, servings[position] ?? {}, Date.parse(draft.now)),
  );
  // A canceled order also gives back its stock, and the fields that returnOrderStock yields are
  // saved in the same change as the items.
  changeRestaurantOrder(
    restaurant,
    id,
    {
      items: keepKitchenStates(stored, cooked),
      ...(details.restaurantStatus === "canceled" && returnOrderStock(restaurant, stored)),
    },
    { reason: "sample" },
  );
}

/**
 * Prices a dish with its chosen addons: an ajiaco at 32,000 with avocado at 4,000 becomes a line
 * of 36,000. Names in `chosen` that the product doesn't offer are ignored. The product must have
 * an `addons` array, even an empty one, or the filter throws.
 */
function orderDish(product: PlainRecord, chosen: readonly string[]) {
  const addons = (product.addons as { name: string; price: number }[]).filter(({ name }) => chosen.includes(name));
  const price = addons.reduce((sum, addon) => sum + addon.price, Number(product.price));
  return normalizeSaleItem({ ...product, price, addonsSelected: addons, addonIds: addons.map(({ name }) => name) });
}
