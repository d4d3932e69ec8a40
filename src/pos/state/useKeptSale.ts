import { useEffect, useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { onPageHide } from "../../core/runtime/pageHide";
import { linkOrder } from "../inbox/loadedOrderLink";
import { getTransferredAccountId } from "../sale/editedTransaction";
import { isTypingCustomer } from "../sale/posDerived";
import { closedCustomerForm, createPosSaleStore, type PosSaleState, type PosSaleStore } from "../sale/posSaleState";
import { type CartDraft, normalizeCartDraft, recoverCartDraft, saveCartDraft } from "../storage/cartDraft";
import { readTypedAmount } from "../storage/draftRecords";
import { noteEndedCart } from "../storage/endedCarts";

/** People type and tap faster than a cheap phone writes. */
const WRITE_PAUSE_MS = 300;
const keptFields = Object.keys(normalizeCartDraft(null)) as (keyof PosSaleState)[];

interface KeptSale {
  scope: string;
  sale: PosSaleStore;
  /** The sale as the device has it. */
  written: PosSaleState;
}

/** A visit to another part of the application leaves the sale as it is, with what the device doesn't keep of it. */
let lastSale: KeptSale | undefined;

/**
 * The sale that somebody is making in a store, also after a reload. The scope tells who and where
 * ("person:store:profile"); a draft under the scope of earlier versions is taken over.
 */
export function useKeptSale(scope: string, formerScope?: string): PosSaleStore {
  const [kept, setKept] = useState(() => openSale(scope, formerScope));
  if (kept.scope !== scope) setKept(openSale(scope, formerScope));
  useEffect(() => keepSale(kept), [kept]);
  return kept.sale;
}

function openSale(scope: string, formerScope?: string): KeptSale {
  if (lastSale?.scope === scope) {
    const { cashReceived, downPaymentOrderDraft } = lastSale.sale.getState();
    lastSale.sale.setState({
      cashReceived: readTypedAmount(cashReceived),
      downPaymentOrderDraft: readTypedAmount(downPaymentOrderDraft),
    });
    return lastSale;
  }
  const draft = recoverCartDraft(scope, formerScope);
  const sale = createPosSaleStore(draft ? readDraft(draft) : {});
  lastSale = { scope, sale, written: sale.getState() };
  return lastSale;
}

function readDraft({ updatedAt: _savedAt, ...fields }: CartDraft): Partial<PosSaleState> {
  return {
    ...fields,
    // Sold by itself, the cart would take the goods besides those that are held for its buyer.
    ...(fields.loadedCatalogOrder && linkOrder(fields.loadedCatalogOrder)),
    ...(!isTypingCustomer(fields) && closedCustomerForm),
    isCreditApplied: fields.paymentMethod === STORE_CREDIT_METHOD,
    // Earlier versions kept a corrected sale without the account that its transfer went to.
    financeWalletId: fields.financeWalletId || getTransferredAccountId(toFields(fields.editingLayaway)),
    isDraftRestored: fields.cart.length > 0,
  };
}

/** Writes soon after a change, and at once when the page hides: it may never be shown again. */
function keepSale(kept: KeptSale): () => void {
  const { scope, sale } = kept;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function write(): void {
    clearTimeout(timer);
    timer = undefined;
    const state = sale.getState();
    if (keptFields.every((field) => state[field] === kept.written[field])) return;
    kept.written = state;
    saveCartDraft(scope, state);
  }
  const writeSoon = () => {
    timer ??= setTimeout(write, WRITE_PAUSE_MS);
  };

  // What another page asked for came into the cart before this listener.
  writeSoon();
  const unsubscribe = sale.subscribe(({ identity }, { identity: before }) => {
    if (before && before.mark !== identity?.mark) noteEndedCart(scope, before.mark);
    writeSoon();
  });
  const stopListening = onPageHide(write);
  return () => {
    unsubscribe();
    stopListening();
    write();
  };
}
