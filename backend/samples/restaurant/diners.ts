import { normalizeRestaurantCustomerProfile } from "../../../src/restaurant/diners/customerProfile";
import { addTime } from "../../chance";
import { movePoints } from "../../restaurant/accounts/loyaltyPoints";
import { changeAccount } from "../../restaurant/accounts/refreshAccount";
import { readStoredAccount } from "../../restaurant/accounts/storedAccount";
import { keepDiner } from "../../restaurant/diners/storedDiners";
import type { Restaurant } from "../../restaurant/openRestaurant";
import { toSampleId } from "../sampleId";

/** Regular guests, with phone numbers that belong to nobody: no operator gives out numbers that begin with 309. */
const diners = [
  {
    name: "Camila Ortega",
    phone: "3095520147",
    points: 340,
    /** The order at whose table the guest sits. */
    orderId: "fogon-2",
    preferences: {
      allergens: ["maní"],
      dietaryTags: ["low_sodium"],
      favoriteProductIds: [toSampleId("Trucha al ajillo")],
      seatingPreference: "quiet",
      serviceNotes: "Celebra su cumpleaños en octubre",
    },
  },
  { name: "Laura Méndez", phone: "3094410286", address: "Calle 53 # 17-40, apto 302", points: 90 },
  { name: "Iván Sarmiento", phone: "3092277015", address: "Carrera 19 # 48-11" },
  { name: "Nidia Beltrán", phone: "3098130954", address: "Transversal 22 # 51-07, casa 4" },
];

const DAY_MS = 24 * 60 * 60_000;

/** Adds the regular guests, with what they like and the points that they have. */
export function addSampleDiners(restaurant: Restaurant): void {
  const { draft, place, account } = restaurant;
  const cashier = { ...restaurant, profile: { id: "", name: "" } };
  const known = addTime(draft.now, -90 * DAY_MS);
  for (const { name, phone, address = "", points = 0, orderId, preferences } of diners) {
    const customerId = toSampleId(name);
    const contact = { name, phone, document: "0", email: "", address };
    account.set("customers", customerId, { ...contact, storeId: place.storeId, createdAt: known, updatedAt: known });
    movePoints(cashier, customerId, { points, reason: "earned", accountId: "", checkId: "" });
    if (preferences) {
      const preferenceConsent = { accepted: true, acceptedAt: known };
      const profile = { ...preferences, preferenceConsent, revision: 1, updatedAt: known };
      keepDiner(restaurant, customerId, { profile: normalizeRestaurantCustomerProfile(profile), actionId: "" });
    }
    if (orderId) seat(restaurant, customerId, orderId);
  }
}

function seat(restaurant: Restaurant, customerId: string, accountId: string): void {
  const stored = readStoredAccount(restaurant, accountId);
  const consent = { consentVersion: "restaurant-loyalty-v1", consentAt: restaurant.draft.now };
  const points = { label: "", customerId, ...consent, redeemed: 0, discountAmount: 0, awarded: 0 };
  changeAccount(restaurant, accountId, { ...stored, points: { "check-1": points } });
}
