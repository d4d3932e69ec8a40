import { type Fields, isRecord, readPosition, toFields } from "../core/rules/cloudValues";
import { asArray, toText } from "../core/rules/text";

/** The questions that a store asks its buyers, in the catalog and by the form's own link. */
export interface CustomerFormConfig {
  version: 1;
  /** In the order in which they are asked. */
  fields: CustomerFormField[];
  /** True when buyers can also choose products. */
  productSelectorEnabled: boolean;
  /** Empty when the form was never saved. */
  updatedAt: string;
}

export interface CustomerFormField {
  id: string;
  label: string;
  type: CustomerFormFieldType;
  state: CustomerFormFieldState;
  order: number;
  /** The choices, for types that have some. */
  options: string[];
  /** True for fields that every form has. The other locks name what can't be changed about them. */
  locked: boolean;
  labelLocked: boolean;
  typeLocked: boolean;
  stateLocked: boolean;
  hiddenLocked?: boolean;
  removable: boolean;
}

export type CustomerFormFieldType = "text" | "number" | "single" | "multiple";
export type CustomerFormFieldState = "required" | "optional" | "hidden";

const FIELD_TYPES: readonly unknown[] = ["text", "number", "single", "multiple"] satisfies CustomerFormFieldType[];
const FIELD_STATES: readonly unknown[] = ["required", "optional", "hidden"] satisfies CustomerFormFieldState[];

const isFieldType = (value: unknown): value is CustomerFormFieldType => FIELD_TYPES.includes(value);
const isFieldState = (value: unknown): value is CustomerFormFieldState => FIELD_STATES.includes(value);

/** The fields that every store's form has. */
export const customerFormBaseFieldIds = [
  ...(["name", "phone", "document", "email"] as const),
  ...(["address", "neighborhood", "city", "department"] as const),
];

/** One customer's answers to them. */
export type BaseValues = Record<(typeof customerFormBaseFieldIds)[number], string>;

const fixedFields: readonly Pick<CustomerFormField, "id" | "label" | "type">[] = [
  { id: "name", label: "Nombre completo", type: "text" },
  { id: "phone", label: "Telefono", type: "number" },
  { id: "document", label: "Cedula/NIT", type: "number" },
  { id: "email", label: "Correo", type: "text" },
  { id: "address", label: "Direccion completa", type: "text" },
  { id: "neighborhood", label: "Barrio", type: "text" },
  { id: "city", label: "Ciudad", type: "text" },
  { id: "department", label: "Departamento", type: "text" },
];
/** Without these, nobody would know whose answers they are. */
const ALWAYS_ASKED = ["name", "phone"];

const CUSTOM_ID = "custom-";

/** A store's record or its catalog. */
export interface CustomerFormHolder {
  settings?: unknown;
  publicCustomerFormConfig?: unknown;
}

/** Newer records keep the form in their settings. */
export function normalizePublicCustomerFormConfig(holder: CustomerFormHolder): CustomerFormConfig {
  return serializePublicCustomerFormConfig(readStoredConfig(holder));
}

/** True when the store has a form of its own. All others ask the same. */
export function hasPublicCustomerFormFields(holder: CustomerFormHolder): boolean {
  return asArray(toFields(readStoredConfig(holder)).fields).length > 0;
}

const readStoredConfig = ({ settings, publicCustomerFormConfig }: CustomerFormHolder) =>
  toFields(settings).publicCustomerFormConfig ?? publicCustomerFormConfig;

/** The fields that buyers see. A choice without options is left out, since it couldn't be answered. */
export function getVisibleCustomerFormFields({ fields }: CustomerFormConfig): CustomerFormField[] {
  return fields.filter((field) => field.state !== "hidden" && !(isChoice(field) && field.options.length === 0));
}

export const isChoice = ({ type }: Pick<CustomerFormField, "type">) => type === "single" || type === "multiple";

/**
 * Cleans a form before it is stored, published or read: drops options and fields without a text, and adds the fields
 * that every form has. Accepts any stored value.
 */
export function serializePublicCustomerFormConfig(stored: unknown): CustomerFormConfig {
  const config = toFields(stored);
  const byId = new Map(
    asArray(config.fields)
      .filter(isRecord)
      .map((field) => [toText(field.id).trim(), field]),
  );
  const fixed = fixedFields.map((field, place) => readFixedField(field, toFields(byId.get(field.id)), place));
  const custom = [...byId]
    .filter(([id]) => id.startsWith(CUSTOM_ID))
    .map(([id, field], place) => readCustomField(id, field, place))
    .filter(({ label }) => label);
  return {
    version: 1,
    fields: [...fixed, ...custom].sort((one, other) => one.order - other.order),
    productSelectorEnabled: config.productSelectorEnabled === true,
    updatedAt: toText(config.updatedAt),
  };
}

function readFixedField(
  field: Pick<CustomerFormField, "id" | "label" | "type">,
  { state, order }: Fields,
  place: number,
): CustomerFormField {
  const hiddenLocked = ALWAYS_ASKED.includes(field.id);
  const isUsable = isFieldState(state) && !(hiddenLocked && state === "hidden");
  return {
    ...field,
    state: isUsable ? state : hiddenLocked ? "required" : "optional",
    order: readPosition(order, place),
    options: [],
    locked: true,
    labelLocked: true,
    typeLocked: true,
    stateLocked: false,
    hiddenLocked,
    removable: false,
  };
}

function readCustomField(id: string, { label, type, state, order, options }: Fields, place: number): CustomerFormField {
  return {
    ...createCustomFormField(readPosition(order, fixedFields.length + place)),
    id,
    label: toText(label ?? `Campo ${place + 1}`).trim(),
    type: isFieldType(type) ? type : "text",
    state: isFieldState(state) ? state : "optional",
    options: asArray(options)
      .map((option) => toText(option).trim())
      .filter(Boolean),
  };
}

export function createCustomFormField(order: number): CustomerFormField {
  return {
    id: `${CUSTOM_ID}${Date.now()}`,
    label: "Nuevo campo",
    type: "text",
    state: "optional",
    order,
    options: [],
    locked: false,
    labelLocked: false,
    typeLocked: false,
    stateLocked: false,
    removable: true,
  };
}
