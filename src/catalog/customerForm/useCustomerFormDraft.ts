import { useEffect, useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import type { CustomerFormHolder } from "../../customers/customerFormConfig";
import {
  type CustomerFormValue,
  type CustomerFormValues,
  cleanCustomerFormValue,
  emptyCustomerFormValues,
  getCustomerFormValues,
  keepOfferedChoices,
  readAnswer,
} from "./customerFormValues";
import { normalizeSubmittedFormProducts, type SelectedFormProduct } from "./formProducts";
import { readSavedBuyer, type SavedBuyer } from "./savedBuyer";

interface Draft {
  values: CustomerFormValues;
  selectedProducts: readonly SelectedFormProduct[];
  /** The fields that the buyer has changed during this visit. Earlier answers never replace them. */
  touched: ReadonlySet<string>;
}

const PRODUCTS = "selected-products";

/** The drafts, which are kept while the page is open, even if their windows are closed. */
const drafts = new Map<string, Draft>();

const getKey = (catalogId: string) => `quorvi:buyer-form:v1:${catalogId}`;

/**
 * Stores the draft for when the phone reloads the page, for example after the buyer looked up an address in a chat.
 * Otherwise the form would begin with the buyer's own data again, even in an order for somebody else. The draft is
 * deleted with the tab, because others may use the device.
 */
function keepDraft(catalogId: string, draft: Draft): void {
  drafts.set(catalogId, draft);
  if (draft.touched.size === 0) return;
  writeStored(getKey(catalogId), JSON.stringify({ ...draft, touched: [...draft.touched] }), "sessionStorage");
}

function readKeptDraft(catalogId: string): Draft {
  const stored = toFields(readStoredJson(getKey(catalogId), "sessionStorage"));
  const typed = Object.entries(toFields(stored.values)).map(([fieldId, value]) => [fieldId, readAnswer(value)]);
  return {
    values: { ...emptyCustomerFormValues, ...Object.fromEntries(typed) },
    selectedProducts: normalizeSubmittedFormProducts(stored.selectedProducts),
    touched: new Set(asArray(stored.touched).map(toText)),
  };
}

/**
 * Holds what a buyer enters in a catalog's form. It begins with their earlier answers as soon as those are known. An
 * address that they have just given for this order takes precedence.
 */
export function useCustomerFormDraft(catalog: CustomerFormHolder & { id: string }, orderAddress = "") {
  const { id: catalogId } = catalog;
  const [draft, setDraft] = useState<Draft>(() => drafts.get(catalogId) ?? readKeptDraft(catalogId));
  const [savedBuyer, setSavedBuyer] = useState<SavedBuyer | null>(null);
  useEffect(() => keepDraft(catalogId, draft), [catalogId, draft]);
  useEffect(() => {
    let isOpen = true;
    void readSavedBuyer(catalogId).then((buyer) => {
      if (!buyer || !isOpen) return;
      setSavedBuyer(buyer);
      setDraft((current) => fillUntouched(current, buyer));
    });
    return () => {
      isOpen = false;
    };
  }, [catalogId]);
  const isAddressKnown = orderAddress !== "" && !draft.touched.has("address");
  const values = isAddressKnown ? { ...draft.values, address: orderAddress } : draft.values;
  return {
    ...draft,
    values: keepOfferedChoices(values, catalog),
    /** The buyer as saved in the cloud. Null before they have sent a form. */
    savedBuyer,
    setSavedBuyer,
    changeField: (fieldId: string, value: CustomerFormValue) =>
      setDraft((current) => ({
        ...current,
        values: { ...current.values, [fieldId]: cleanCustomerFormValue(fieldId, value) },
        touched: new Set([...current.touched, fieldId]),
      })),
    changeProducts: (change: (selected: readonly SelectedFormProduct[]) => SelectedFormProduct[]) =>
      setDraft((current) => ({
        ...current,
        selectedProducts: change(current.selectedProducts),
        touched: new Set([...current.touched, PRODUCTS]),
      })),
  };
}

function fillUntouched(draft: Draft, buyer: SavedBuyer): Draft {
  const { values, selectedProducts, touched } = draft;
  const known = Object.entries(getCustomerFormValues(buyer)).filter(([fieldId]) => !touched.has(fieldId));
  return {
    touched,
    values: { ...values, ...Object.fromEntries(known) },
    selectedProducts: touched.has(PRODUCTS) ? selectedProducts : normalizeSubmittedFormProducts(buyer.selectedProducts),
  };
}
