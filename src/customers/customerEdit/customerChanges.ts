import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { fingerprintPayload } from "../../core/rules/fingerprint";
import type { TeamProfile } from "../../core/rules/profiles";
import { capitalizeWords, digitsOnly, toText } from "../../core/rules/text";
import { requestAuthorization } from "../authorizations/authorizationLog";
import { hasRegisteredValue } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import { type CustomerForm, cleanCustomerForm, readCustomerForm } from "./customerForm";

/** Whether the change would turn the record into another person, which only administrators may do. */
export function isIdentityChanged(shown: CustomerRecord, typed: CustomerForm): boolean {
  // Missing numbers are "0" in some records and empty in others.
  const readNumber = (number: unknown) => (hasRegisteredValue(number) ? digitsOnly(number) : "");
  return (
    capitalizeWords(shown.name) !== capitalizeWords(typed.name) ||
    readNumber(shown.phone) !== readNumber(typed.phone) ||
    readNumber(shown.document) !== readNumber(typed.document)
  );
}

/** Returns only the changed fields, since another device may have corrected others meanwhile. */
export function listCustomerChanges(
  shown: CustomerRecord,
  typed: Partial<CustomerForm>,
  restaurantMode: boolean,
): Partial<CustomerForm> {
  const before = cleanCustomerForm(readCustomerForm(shown, restaurantMode));
  const changes = (Object.keys(typed) as (keyof CustomerForm)[])
    .filter((field) => typed[field] !== before[field])
    .map((field) => {
      const isNumberGone = !typed[field] && (field === "phone" || field === "document");
      return [field, isNumberGone && restaurantMode ? "0" : typed[field]];
    });
  return Object.fromEntries(changes);
}

interface CustomerUpdateRequest {
  /** Made once, when the form is opened. */
  requestId: string;
  storeId: string;
  profile: TeamProfile | null;
  description: string;
  shown: CustomerRecord;
  requestedCustomer: Partial<CustomerRecord>;
}

/** Asks the administrators for a new name, phone or document. Until they answer, the customer stays as it is. */
export function requestCustomerUpdate(
  { requestId, shown, requestedCustomer, ...request }: CustomerUpdateRequest,
  services: Parameters<typeof requestAuthorization>[1],
) {
  return requestAuthorization(
    {
      ...request,
      // The same corrections give the same id, so that sending them again doesn't add a request.
      id: fingerprintPayload(requestedCustomer, requestId).replaceAll(":", "-"),
      type: "customer_update",
      fields: {
        customerId: shown.id,
        customerName: toText(shown.name),
        originalCustomer: sanitizeForCloudWrite(shown),
        requestedCustomer: sanitizeForCloudWrite(requestedCustomer),
      },
    },
    services,
  );
}
