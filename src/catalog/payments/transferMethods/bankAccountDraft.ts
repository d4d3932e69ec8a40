import {
  type BrebKeyType,
  type CatalogBankAccount,
  type CatalogBankAccountDraft,
  emptyCatalogBankAccountDraft,
  type TransferMethodKind,
} from "./transferMethod";

/**
 * Creates the draft for a method. Its numbers never leave the cloud, so their fields are empty, which means that they
 * stay unchanged.
 */
export function toBankAccountDraft(method?: CatalogBankAccount): CatalogBankAccountDraft {
  if (!method) return emptyCatalogBankAccountDraft;
  return {
    ...emptyCatalogBankAccountDraft,
    id: method.id,
    transferMethod: method.transferMethod === "breb" ? "breb" : "account",
    bank: method.bank,
    accountType: method.accountType === "current" ? "current" : "savings",
    transferKeyType: method.transferKeyType,
    holderName: method.holderName,
    holderDocumentType: method.holderDocumentType || "CC",
    instructions: method.instructions,
    enabled: method.enabled !== false,
    isDefault: method.isDefault === true,
  };
}

/** Changes the kind of method, and clears the number, because an account's number isn't a key. */
export function chooseTransferMethod(
  draft: CatalogBankAccountDraft,
  transferMethod: TransferMethodKind,
): CatalogBankAccountDraft {
  if (draft.transferMethod === transferMethod) return draft;
  return { ...draft, transferMethod, number: "", transferKeyType: "", transferKey: "" };
}

export function chooseKeyType(draft: CatalogBankAccountDraft, transferKeyType: BrebKeyType): CatalogBankAccountDraft {
  return draft.transferKeyType === transferKeyType ? draft : { ...draft, transferKeyType, transferKey: "" };
}

/** Returns whether the stored number or key still fits the chosen kind. */
export function keepsStoredValue(draft: CatalogBankAccountDraft, stored: CatalogBankAccount | undefined): boolean {
  if (!stored || toBankAccountDraft(stored).transferMethod !== draft.transferMethod) return false;
  return draft.transferMethod === "account" || draft.transferKeyType === stored.transferKeyType;
}

/** Returns whether the draft is complete. The cloud checks the values themselves. */
export function isBankAccountDraftValid(
  draft: CatalogBankAccountDraft,
  stored: CatalogBankAccount | undefined,
): boolean {
  const isFilled = (text: string) => text.trim() !== "";
  const isKey = draft.transferMethod === "breb";
  const hasNumber = isFilled(isKey ? draft.transferKey : draft.number) || keepsStoredValue(draft, stored);
  return (
    isFilled(draft.bank) &&
    hasNumber &&
    (!isKey || draft.transferKeyType !== "") &&
    isFilled(draft.holderName) &&
    (isFilled(draft.holderDocument) || stored !== undefined)
  );
}
