/*
 * Moves the shipping price into or out of the amount that the carrier collects from the buyer.
 * Including it is circular, because a higher collected amount can raise the price that is part of
 * it, so the carriers are asked repeatedly until the value settles or the attempts run out. The
 * result goes back into the open cart quote, and the cashier is told how it ended. The same
 * settling step serves an offer that is put into the cart.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { askCarriers } from "../../shipping/quotes/askCarriers";
import { includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import type { Envios99QuoteForm } from "../../shipping/quotes/quoteForm";
import { findMatchingQuoteId } from "../../shipping/quotes/savedQuote";
import {
  describeCoveredCollection,
  refuseOtherCarrier,
  stabilizeIncludedShippingQuote,
} from "../../shipping/quotes/stabilizeQuote";
import type { PosStores } from "../sale/posSaleState";
import { describeOffer, getBaseDeclaredValue, leaveShippingOut } from "./cartQuoteRules";
import type { CartShippingQuoteState } from "./cartQuoteState";
import { changeCartQuote, getIdleCartQuote, runCartQuoteTask } from "./cartQuoteTasks";

/** The buyer pays the shipping at the door too. That raises the carrier's price, so the carrier is asked again. */
export async function includeShippingInCollection(stores: PosStores, quoteId = ""): Promise<void> {
  const quote = getIdleCartQuote(stores);
  if (!quote?.result) return;
  const { showNotification } = stores.shell.getState().actions;
  // Without an id from the caller, the chosen offer is looked up among the results. If neither
  // gives one, there is no carrier to ask again.
  const includingQuoteId = quoteId || findMatchingQuoteId(quote.result, quote.quoteSnapshot);
  if (!includingQuoteId) {
    showNotification("Selecciona primero una transportadora para sumar el envio al pedido.", "error");
    return;
  }
  // Both declared values start from the goods alone. Starting from an amount that already holds
  // shipping would count it twice.
  const base = String(getBaseDeclaredValue(quote));
  const form: Envios99QuoteForm = {
    ...quote.form,
    baseDeclaredValue: base,
    valorDeclarado: base,
    shippingChargeMode: includedInCodChargeMode,
  };
  const chosen = describeOffer({ ...quote, form }, includingQuoteId);
  await runCartQuoteTask(stores, quote, {
    failure: "No se pudo recotizar incluyendo el envio.",
    shown: { form, quoteSnapshot: chosen, includingQuoteId, errorMessage: "" },
    async run() {
      const settled = await stabilizeCartQuote(stores, { ...quote, form }, chosen);
      // This has to come before the announcement: if another carrier answered, it throws, and no
      // success is reported for an offer that nobody chose.
      refuseOtherCarrier(chosen, settled);
      announceCollection(stores, settled);
      return {
        form: settled.form,
        quoteSnapshot: settled.quoteSnapshot,
        errorMessage: settled.stabilized
          ? ""
          : "99Envios no devolvio un valor estable despues de varios intentos. Revisa la cotizacion antes de procesar el pedido.",
      };
    },
  });
}

/**
 * A value that didn't settle is still kept in the window, so the notification and the returned
 * errorMessage are what tell the cashier.
 */
function announceCollection({ shell }: PosStores, settled: { stabilized: boolean; attempts: number }): void {
  const { showNotification } = shell.getState().actions;
  if (settled.stabilized) showNotification(describeCoveredCollection(settled), "success");
  else showNotification("No se pudo estabilizar automaticamente el valor declarado del envio.", "error");
}

export function stabilizeCartQuote(
  { shell }: PosStores,
  { order, form }: Pick<CartShippingQuoteState, "order" | "form">,
  quoteSnapshot: Fields,
) {
  return stabilizeIncludedShippingQuote({
    order,
    form,
    quoteSnapshot,
    // Each attempt sends the input that the stabilizer hands over, not the form from above,
    // because the declared value changes between attempts.
    quote: ({ quoteInput }) => askCarriers(shell.getState().settings, order, quoteInput),
  });
}

/** The carrier takes its price out of what it collects again. Somebody chooses afresh. */
export function deductShippingFromCollection(stores: PosStores): void {
  const quote = getIdleCartQuote(stores);
  // The offers stay in the window and only the choice is cleared, since its price was worked out
  // with shipping in the collection.
  if (quote) changeCartQuote(stores, quote, { ...leaveShippingOut(quote), quoteSnapshot: null, errorMessage: "" });
}
