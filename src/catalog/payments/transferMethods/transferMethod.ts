/** An account or a Bre-B key to which buyers transfer money. Its full numbers are only stored in the cloud. */
export interface CatalogBankAccount {
  id: string;
  transferMethod: TransferMethodKind;
  bank: string;
  accountType: AccountType;
  numberMasked: string;
  transferKeyType: BrebKeyType;
  transferKeyMasked: string;
  holderName: string;
  holderDocumentType: HolderDocumentType;
  holderDocumentMasked: string;
  instructions: string;
  enabled: boolean;
  isDefault: boolean;
}

/**
 * A method while it is being edited. For an existing one, an empty number, key or document means that it stays
 * unchanged.
 */
export interface CatalogBankAccountDraft {
  /**
   * Undefined for a new method. An existing one keeps its id here.
   */
  id?: string;
  transferMethod: TransferMethodKind;
  bank: string;
  accountType: AccountType;
  number: string;
  transferKeyType: BrebKeyType;
  transferKey: string;
  holderName: string;
  holderDocumentType: HolderDocumentType;
  holderDocument: string;
  instructions: string;
  enabled: boolean;
  isDefault: boolean;
}

/**
 * Adding is blocked from the fifth method on, while editing stays possible. The text of the dialog
 * spells this number out, so both must change together.
 */
export const MOST_TRANSFER_METHODS = 5;

/**
 * The kinds are declared as constants so that the type below is derived from their values. A new
 * entry here also widens the type.
 */
export const transferMethodKinds = [
  { value: "account", label: "Cuenta bancaria" },
  { value: "breb", label: "Llave Bre-B" },
] as const;
export type TransferMethodKind = (typeof transferMethodKinds)[number]["value"];

export const accountTypes = [
  { value: "savings", label: "Ahorros" },
  { value: "current", label: "Corriente" },
] as const;
export type AccountType = (typeof accountTypes)[number]["value"];

export const holderDocumentTypes = ["CC", "CE", "NIT", "Pasaporte"] as const;
export type HolderDocumentType = (typeof holderDocumentTypes)[number];

interface BrebKeyOption {
  value: string;
  label: string;
  placeholder?: string;
  inputMode?: "numeric" | "email" | "text";
}

/**
 * The first entry is the prompt for a key whose type isn't chosen yet. Its empty value is a valid
 * type for a draft, but isBankAccountDraftValid refuses a key that still has it.
 */
export const brebKeyTypeOptions = [
  { value: "", label: "Selecciona el tipo de llave" },
  { value: "phone", label: "Numero de celular", placeholder: "Ej. 3001234567", inputMode: "numeric" },
  {
    value: "document",
    label: "Documento de identidad",
    placeholder: "Documento registrado como llave",
    // Passport numbers contain letters.
    inputMode: "text",
  },
  { value: "email", label: "Correo electronico", placeholder: "tienda@correo.com", inputMode: "email" },
  { value: "alphanumeric", label: "Llave alfanumerica (@...)", placeholder: "@mitienda", inputMode: "text" },
  { value: "merchant", label: "Codigo de comercio", placeholder: "Codigo asignado al comercio", inputMode: "numeric" },
] as const satisfies readonly BrebKeyOption[];
export type BrebKeyType = (typeof brebKeyTypeOptions)[number]["value"];

/**
 * The wider return type lets callers read placeholder and inputMode, which the prompt entry lacks.
 */
export const findBrebKeyOption = (type: BrebKeyType): BrebKeyOption | undefined =>
  brebKeyTypeOptions.find(({ value }) => value === type);

/**
 * toBankAccountDraft returns this very object for a new method, so it must never be modified.
 * Edits spread it into a new object instead. A new method starts as a visible savings account that
 * isn't the default.
 */
export const emptyCatalogBankAccountDraft: Readonly<CatalogBankAccountDraft> = {
  transferMethod: "account",
  bank: "",
  accountType: "savings",
  number: "",
  transferKeyType: "",
  transferKey: "",
  holderName: "",
  holderDocumentType: "CC",
  holderDocument: "",
  instructions: "",
  enabled: true,
  isDefault: false,
};
