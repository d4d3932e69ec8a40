import { type Fields, toFields } from "../../core/rules/cloudValues";
import { capitalizeWords, digitsOnly, firstText, isValidEmail, toLowerText, toText } from "../../core/rules/text";
import { readPhoneIdentity } from "../customerEdit/sameCustomer";
import { hasRegisteredValue, isGeneralCustomer } from "../customerList";

interface PayloadField {
  /** The names that files use for this field. The first one with a value counts. */
  keys: readonly string[];
  clean: (text: string) => string;
  empty: string;
}

const trim = (text: string) => text.trim();
const capitalize = (text: string) => capitalizeWords(text).trim();

const FIELDS = {
  name: { keys: ["name", "nombre", "customerName"], clean: capitalize, empty: "Cliente" },
  phone: { keys: ["phone", "telefono", "celular"], clean: digitsOnly, empty: "0" },
  document: { keys: ["document", "documento", "cc", "cedula"], clean: digitsOnly, empty: "0" },
  email: { keys: ["email", "correo"], clean: (text) => toLowerText(text).trim(), empty: "" },
  address: { keys: ["address", "direccion"], clean: trim, empty: "" },
  neighborhood: { keys: ["neighborhood", "barrio"], clean: trim, empty: "" },
  city: { keys: ["city", "ciudad"], clean: capitalize, empty: "" },
  department: { keys: ["department", "departamento"], clean: capitalize, empty: "" },
  notes: { keys: ["notes", "notas"], clean: trim, empty: "" },
} satisfies Record<string, PayloadField>;

const KEPT_FIELDS = ["name", "phone", "document", "email"];

type PayloadName = keyof typeof FIELDS;
const FIELD_NAMES = Object.keys(FIELDS) as PayloadName[];

export interface RestorePayload extends Record<PayloadName, string> {
  storeId: string;
  isGeneralCustomer: boolean;
  /** When the file was read. */
  restoredAt: string;
}

/** An entry of a file in the form in which the store would keep it, with its faults. */
export interface RestoreRow {
  source: unknown;
  payload: RestorePayload;
  errors: string[];
}

interface RestoreContext {
  storeId: string;
  restoredAt: string;
  restaurantMode: boolean;
}

export function normalizeCustomerRestoreRow(source: unknown, context: RestoreContext): RestoreRow {
  const row = toFields(source);
  const read = (name: PayloadName) => FIELDS[name].clean(firstText(...FIELDS[name].keys.map((key) => row[key])));
  const values = Object.fromEntries(FIELD_NAMES.map((name) => [name, read(name)])) as Record<PayloadName, string>;
  const { name, phone, document, email } = values;
  const errors: string[] = [];
  if (![name, phone, document, email].some(Boolean)) errors.push("Fila sin nombre, telefono, documento ni correo.");
  if (email && !isValidEmail(email)) errors.push("Correo invalido.");
  const payload = {
    ...(Object.fromEntries(FIELD_NAMES.map((field) => [field, values[field] || FIELDS[field].empty])) as typeof values),
    storeId: context.storeId,
    // Spreadsheets turn `false` into a text.
    isGeneralCustomer: isGeneralCustomer({
      name,
      isGeneralCustomer: /^(true|1)$/i.test(toText(row.isGeneralCustomer)),
    }),
    restoredAt: context.restoredAt,
  };
  if (!name && context.restaurantMode) payload.name = "Comensal";
  return { source, payload, errors };
}

/**
 * The fields to update in a known customer. What the file leaves out stays as it is. Names, phones, documents and e-mail
 * addresses are never emptied: lists from elsewhere have a column for the phone, and many rows without one.
 */
export function pickGivenFields({ source, payload }: Pick<RestoreRow, "source" | "payload">): Partial<RestorePayload> {
  const row: Fields = toFields(source);
  const isMissing = (name: string) => {
    if (name === "isGeneralCustomer") return !(name in row);
    if (!(name in FIELDS)) return false;
    const { keys } = FIELDS[name as PayloadName];
    return KEPT_FIELDS.includes(name)
      ? !hasRegisteredValue(firstText(...keys.map((key) => row[key])))
      : !keys.some((key) => key in row);
  };
  return Object.fromEntries(Object.entries(payload).filter(([name]) => !isMissing(name)));
}

/** Equal keys mean the same person. Empty when a row says too little: two entries called Ana can be two people. */
export function getPersonKey(payload: RestorePayload): string {
  if (isGeneralCustomer(payload)) return "general";
  const { name, document, phone, email } = payload;
  const known = hasRegisteredValue(document) ? [document] : [readPhoneIdentity(phone), email];
  return known.some(hasRegisteredValue) ? toLowerText([name, ...known].join("|")) : "";
}

/** Joins two rows of one customer. The later one corrects the earlier one but doesn't empty any field. */
export function joinRows(earlier: Partial<RestorePayload>, later: RestoreRow): Partial<RestorePayload> {
  const said = Object.entries(pickGivenFields(later)).filter(([, value]) => hasRegisteredValue(value));
  return { ...earlier, ...Object.fromEntries(said) };
}
