import { getRequestId } from "../../src/core/backend/ownRequests";
import { toFields } from "../../src/core/rules/cloudValues";
import type { PermissionHolder } from "../../src/core/rules/permissions";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { firstText } from "../../src/core/rules/text";
import { readWallClock } from "../../src/core/rules/wallClock";
import type { KitchenActor } from "../../src/restaurant/kitchen/kitchenActions";
import { type KitchenStation, normalizeKitchenStations } from "../../src/restaurant/kitchen/stations";
import {
  getOperationCapabilities,
  isOperationAllowed,
  type OperationCapability,
  type RestaurantOperationCapabilities,
} from "../../src/restaurant/staff/operationCapabilities";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import { accountDataPath, changeRefused, PlainDocuments } from "../plainDocuments";
import type { Right } from "../rights/profileRights";
import { findProfileAtWork } from "../rights/storeAccess";
import { countInMoneyOf } from "../storeMoney";
import type { StorePlace } from "../storePlace";

/** A store that is a restaurant, inside one change of the database. */
export interface Restaurant {
  draft: Draft;
  place: StorePlace;
  /** The account's documents, without further checks: whoever opened the restaurant has checked the caller's rights. */
  account: PlainDocuments;
  store: PlainRecord;
  /** The restaurant's settings, as they are stored. */
  settings: PlainRecord;
  stations: KitchenStation[];
  /**
   * The id that the asking device has given to its action. This device doesn't have to be told of the change. Empty for
   * what guests do.
   */
  actionId: string;
}

/** Returns the day by the restaurant's own calendar, as "2026-03-05". */
export const readBusinessDay = ({ draft, settings }: Restaurant, moment = draft.now): string =>
  readWallClock(new Date(moment), settings.timeZone).toISOString().slice(0, 10);

/** A restaurant with the member of its staff who is asking. */
export interface StaffAtWork extends Restaurant {
  profile: PlainRecord & PermissionHolder & { id: string; name: string };
  capabilities: Required<RestaurantOperationCapabilities>;
}

/** Opens a restaurant for what guests do. Returns undefined if the store isn't a restaurant. */
export function findRestaurant(draft: Draft, place: StorePlace): Restaurant | undefined {
  const account = new PlainDocuments(draft, accountDataPath(place.ownerUid));
  const store = account.get("stores", place.storeId);
  if (!store || !isRestaurantModeEnabled(store)) return undefined;
  countInMoneyOf(store);
  const settings = toFields(store.restaurant);
  const stations = normalizeKitchenStations(settings.kitchenStations);
  return { draft, place, account, store, settings, stations, actionId: "" };
}

/** Opens a restaurant for its staff. Refuses callers who don't work there or who lack one of the rights. */
export function openRestaurant(request: PlainRecord, call: FunctionCall, rights: Right[] = []): StaffAtWork {
  const { place } = openStore(request, call, rights);
  const restaurant = findRestaurant(call.draft, place);
  if (!restaurant) throw new ServiceError("FAILED_PRECONDITION", "Esta tienda no funciona como restaurante.");
  const profile = findProfile(restaurant, request, call);
  const capabilities = getOperationCapabilities(profile);
  return { ...restaurant, profile, capabilities, actionId: getRequestId(request) };
}

/**
 * Returns the profile that is working. A device that was let in has the profile that it was let in for. The owner's own
 * devices say which one is open on them: that can take rights away, but gives none.
 */
function findProfile({ account, place }: Restaurant, request: PlainRecord, call: FunctionCall) {
  const chosenId = findProfileAtWork(call.draft, place, call.requireCaller().uid) || readText(request, "profileId");
  // An owner who has chosen no profile works as themselves, here as at the counter.
  const [id, known] = chosenId
    ? [chosenId, account.get("profiles", chosenId)]
    : (account.find("profiles", { storeId: place.storeId, isOwner: true })[0] ?? ["", undefined]);
  const profile: PlainRecord & PermissionHolder = known ?? { isOwner: true };
  return { ...profile, id, name: firstText(profile.name) || "Administrador" };
}

export function requireCapability({ capabilities }: StaffAtWork, ...anyOf: OperationCapability[]): void {
  if (!anyOf.some((capability) => isOperationAllowed(capabilities, capability))) throw changeRefused();
}

/** Returns true if the kitchen works with single lines, and not only with whole orders. */
export const hasKitchenDisplay = ({ settings }: Restaurant): boolean =>
  settings.advancedOperationsReady === true && settings.advancedOperationsEnabled === true;

export const toActor = ({ profile, draft }: StaffAtWork): KitchenActor => ({
  now: draft.now,
  profileId: profile.id,
  profileName: profile.name,
});
