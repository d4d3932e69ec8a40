import {
  type BrebKeyType,
  type CatalogBankAccount,
  type CatalogBankAccountDraft,
  emptyCatalogBankAccountDraft,
  type TransferMethodKind,
} from "./transferMethod";

/** Its numbers stay with the cloud: an empty field means that they stay as they are. */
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

/** An account's number is no key. */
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

/** Whether the number or the key that is kept still fits what is chosen. */
export function keepsStoredValue(draft: CatalogBankAccountDraft, stored: CatalogBankAccount | undefined): boolean {
  if (!stored || toBankAccountDraft(stored).transferMethod !== draft.transferMethod) return false;
  return draft.transferMethod === "account" || draft.transferKeyType === stored.transferKeyType;
}

/** Whether it can be sent. What a bank accepts, the cloud knows. */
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
