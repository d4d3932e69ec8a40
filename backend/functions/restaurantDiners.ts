import { toFields } from "../../src/core/rules/cloudValues";
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { mayAsStaff } from "../../src/core/rules/permissions";
import {
  normalizeRestaurantCustomerProfile,
  type RestaurantCustomerProfile,
} from "../../src/restaurant/diners/customerProfile";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readNumber, readText } from "../plainData";
import { changeRefused } from "../plainDocuments";
import { tellOfAllergens } from "../restaurant/diners/declaredAllergens";
import { keepDiner, readDiner, requireDiner } from "../restaurant/diners/storedDiners";
import { openRestaurant } from "../restaurant/openRestaurant";

/** Keeps how a restaurant's regular guests like to eat, as far as they agree to that. */
export const restaurantDinerFunctions: FunctionGroup = {
  restaurantCustomerProfileGet(request, call) {
    const { staff, customerId } = openDiner(request, call);
    return { profile: { ...readDiner(staff, customerId).profile } };
  },

  restaurantCustomerProfileSave(request, call) {
    const { staff, customerId } = openDiner(request, call);
    const { profile: known, actionId: knownId } = readDiner(staff, customerId);
    const actionId = readText(request, "actionId");
    if (!actionId) throw new ServiceError("INVALID_ARGUMENT", "Falta la clave de la operación.");
    // The same form was sent again because its answer got lost: what it says now is saved. A list of answers by key
    // isn't kept, since it would preserve what a diner withdraws.
    if (knownId !== actionId && readNumber(request, "expectedRevision") !== known.revision) {
      throw refuse("Otro dispositivo cambió estas preferencias. Cierra, actualízalas y vuelve a intentarlo.");
    }
    const profile = changeProfile(known, request.profile, call.now);
    keepDiner(staff, customerId, { profile, actionId });
    if (!hasSameContent(known.allergens, profile.allergens)) tellOfAllergens(staff, customerId);
    return { profile: { ...profile } };
  },
};

/** Opens a diner's record for people who may edit customers. */
function openDiner(request: PlainRecord, call: FunctionCall) {
  const staff = openRestaurant(request, call);
  if (!mayAsStaff(staff.profile, "customers_edit")) throw changeRefused();
  return { staff, customerId: requireDiner(staff, readText(request, "customerId")) };
}

/** Changes a diner's profile. Without consent, it only keeps that there is none, and since when. */
function changeProfile(known: RestaurantCustomerProfile, sent: unknown, now: string): RestaurantCustomerProfile {
  const revision = known.revision + 1;
  const profile = normalizeRestaurantCustomerProfile({ ...toFields(sent), revision, updatedAt: now });
  const { preferenceConsent, marketingConsent } = profile;
  return {
    ...profile,
    preferenceConsent: { ...preferenceConsent, ...dateConsent(known.preferenceConsent, preferenceConsent, now) },
    marketingConsent: { ...marketingConsent, ...dateConsent(known.marketingConsent, marketingConsent, now) },
  };
}

type Consent = RestaurantCustomerProfile["preferenceConsent"];

/** Dates a consent by the server's clock, whatever the device says. */
function dateConsent(known: Consent, { accepted }: Consent, now: string): Pick<Consent, "acceptedAt" | "revokedAt"> {
  if (accepted) return { acceptedAt: known.accepted ? known.acceptedAt : now, revokedAt: "" };
  return { acceptedAt: "", revokedAt: known.accepted ? now : known.revokedAt };
}
