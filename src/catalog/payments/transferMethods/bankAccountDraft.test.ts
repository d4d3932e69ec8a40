/*
 * Checks which drafts may be sent, for new methods and for stored ones. The drafts are built with
 * the real draft functions, so the cases also cover what switching the kind or key type clears.
 */
import { expect, test } from "vitest";
import { chooseKeyType, chooseTransferMethod, isBankAccountDraftValid, toBankAccountDraft } from "./bankAccountDraft";
import type { CatalogBankAccount } from "./transferMethod";

/**
 * The cast allows fields to be left out. The draft then falls back to savings, CC and enabled.
 */
const account = {
  id: "a",
  transferMethod: "account",
  bank: "Andino",
  numberMasked: "••••7801",
  transferKeyType: "",
  holderName: "Ana",
  holderDocumentMasked: "••••0143",
} as CatalogBankAccount;
const key: CatalogBankAccount = { ...account, id: "b", transferMethod: "breb", transferKeyType: "phone" };
const filled = { ...toBankAccountDraft(), bank: "Andino", holderName: "Ana", holderDocument: "1", number: "2" };

// Blank texts are a single space, because validation trims them. Without stored, a row describes a
// new method, whose number and document are both required.
test.each([
  { what: "a complete new account", draft: filled, isValid: true },
  { what: "one without a document", draft: { ...filled, holderDocument: " " }, isValid: false },
  { what: "one without a number", draft: { ...filled, number: " " }, isValid: false },
  { what: "a stored account as it is", draft: toBankAccountDraft(account), stored: account, isValid: true },
  {
    what: "it without its bank",
    draft: { ...toBankAccountDraft(account), bank: " " },
    stored: account,
    isValid: false,
  },
  {
    what: "it as a key without one",
    draft: chooseKeyType(chooseTransferMethod(toBankAccountDraft(account), "breb"), "phone"),
    stored: account,
    isValid: false,
  },
  { what: "a stored key as it is", draft: toBankAccountDraft(key), stored: key, isValid: true },
  { what: "it of another type", draft: chooseKeyType(toBankAccountDraft(key), "email"), stored: key, isValid: false },
])("$what can be sent: $isValid", ({ draft, stored, isValid }) => {
  expect(isBankAccountDraftValid(draft, stored)).toBe(isValid);
});
