import { capitalizeWords, digitsOnly, toLowerText, toText } from "../../core/rules/text";
import { type CustomerContact, hasRegisteredValue } from "../customerList";
import type { CustomerRecord } from "../customerRecord";

/** The fields of a customer that people fill in. */
export interface CustomerForm extends CustomerContact {
  address: string;
  neighborhood: string;
  city: string;
  department: string;
}

/** Applied while the person types. */
export const customerFormats: Partial<Record<keyof CustomerForm, (typed: string) => string>> = {
  name: capitalizeWords,
  phone: digitsOnly,
  document: digitsOnly,
  email: (typed) => toLowerText(typed).trim(),
  city: capitalizeWords,
  department: capitalizeWords,
};

/** The values to show in the form. Restaurants store "0" for guests who gave no number, and it is left out. */
export function readCustomerForm(customer: Partial<CustomerRecord> | null, restaurantMode: boolean): CustomerForm {
  const read = (field: keyof CustomerForm) => toText(customer?.[field]);
  const readNumber = (field: "phone" | "document") =>
    restaurantMode && !hasRegisteredValue(read(field)) ? "" : read(field);
  return {
    name: read("name"),
    phone: readNumber("phone"),
    document: readNumber("document"),
    email: read("email"),
    address: read("address"),
    neighborhood: read("neighborhood"),
    city: read("city"),
    department: read("department"),
  };
}

/** Brings the typed values into the form in which stores keep them. */
export function cleanCustomerForm(typed: CustomerForm): CustomerForm {
  return {
    name: capitalizeWords(typed.name).trim(),
    phone: digitsOnly(typed.phone),
    document: digitsOnly(typed.document),
    email: toLowerText(typed.email).trim(),
    address: typed.address,
    neighborhood: typed.neighborhood,
    city: capitalizeWords(typed.city),
    department: capitalizeWords(typed.department),
  };
}
