import { type Fields, toFields } from "../../core/rules/cloudValues";
import { capitalizeWords, digitsOnly, toLowerText, toText } from "../../core/rules/text";
import type { AuthorizationLog } from "./authorizationLog";

/** The fields of a customer that a request can change, with their labels. */
const CUSTOMER_FIELDS = [
  { name: "name", label: "Nombre", normalize: capitalizeWords },
  { name: "phone", label: "Teléfono", normalize: digitsOnly },
  { name: "document", label: "Documento", normalize: digitsOnly },
  { name: "email", label: "Correo", normalize: toLowerText },
  { name: "address", label: "Dirección", normalize: toText },
  { name: "neighborhood", label: "Barrio", normalize: toText },
  { name: "city", label: "Ciudad", normalize: capitalizeWords },
  { name: "department", label: "Departamento", normalize: capitalizeWords },
];

interface FieldComparison {
  label: string;
  before: string;
  after: string;
}

/** Older requests use other names for the two records. */
function readRecords(request: AuthorizationLog) {
  const { originalCustomer, before, previousCustomer, requestedCustomer, after, customerSnapshot } = request;
  return {
    original: toFields(originalCustomer || before || previousCustomer),
    requested: toFields(requestedCustomer || after || customerSnapshot),
  };
}

/** Compares the customer with the requested version. Fields that aren't part of the request stay as they are. */
export function compareCustomer(customer: Fields, request: AuthorizationLog): FieldComparison[] {
  const change = buildCustomerChange(request);
  return CUSTOMER_FIELDS.map(({ name, label }) => {
    const before = toText(customer[name]).trim();
    return { label, before, after: change[name] ?? before };
  });
}

/** Returns only the requested fields, since others may have been corrected meanwhile. */
export function buildCustomerChange(request: AuthorizationLog): Record<string, string> {
  const { original, requested } = readRecords(request);
  const changes = CUSTOMER_FIELDS.flatMap(({ name, normalize }): [string, string][] => {
    const value = normalize(toText(requested[name]).trim());
    return value && value !== normalize(toText(original[name]).trim()) ? [[name, value]] : [];
  });
  return Object.fromEntries(changes);
}
