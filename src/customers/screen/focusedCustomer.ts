import { useEffect, useEffectEvent, useRef } from "react";
import { toLowerText } from "../../core/rules/text";
import { hasOtherDocument } from "../customerEdit/sameCustomer";
import { hasRegisteredValue, type ListedCustomer } from "../customerList";

/** A customer that another screen asks for. A new nonce repeats the request. */
export interface CustomerFocus {
  id: string;
  name: string;
  document: string;
  phone: string;
  email: string;
  nonce: number;
}

const read = (value: unknown) => toLowerText(value).trim();

/** Looks for the most reliable values first, so that another customer of the same name isn't taken. */
function findFocusedCustomer(
  customers: readonly ListedCustomer[],
  focus: Omit<CustomerFocus, "nonce">,
): ListedCustomer | undefined {
  const holdsId = ({ id, __crmMergedCustomerIds: ids = [id] }: ListedCustomer) => ids.includes(focus.id);
  const byId = focus.id ? customers.find(holdsId) : undefined;
  if (byId) return byId;
  for (const field of ["document", "phone", "email", "name"] as const) {
    const wanted = read(focus[field]);
    if (!hasRegisteredValue(wanted)) continue;
    const found = customers.find((customer) => read(customer[field]) === wanted && !hasOtherDocument(customer, focus));
    if (found) return found;
  }
  return undefined;
}

interface FocusSteps {
  open: (customer: ListedCustomer) => void;
  /** Called when nobody of this name is known yet. */
  searchName: (name: string) => void;
}

/**
 * Answers each request once, as soon as the customer is in the list: one from a sale just now can still be on the way.
 */
export function useCustomerFocus(
  focus: CustomerFocus | null,
  customers: readonly ListedCustomer[],
  steps: FocusSteps,
): void {
  const searchedNonce = useRef(0);
  const answer = useEffectEvent((request: CustomerFocus) => {
    const customer = findFocusedCustomer(customers, request);
    if (customer) steps.open(customer);
    else if (request.name && searchedNonce.current !== request.nonce) {
      searchedNonce.current = request.nonce;
      steps.searchName(request.name);
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list can hold who was missing
  useEffect(() => {
    if (focus) answer(focus);
  }, [focus, customers]);
}
