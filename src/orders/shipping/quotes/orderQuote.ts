/*
 * Quotes the shipping of the order in the desk's open panel, lets somebody choose an offer, and
 * puts the chosen one on the order. A quote leaves its offers in panel.result and the chosen one
 * in panel.quoteSnapshot; choosing, including the shipping and saving work from these two and do
 * nothing without them. Work that asks carriers or writes runs in runPanelTask, where an error
 * ends as a message in the panel and isn't thrown to the caller. While the shipping is included,
 * panel.order is a preview with the higher total, and panel.originalOrder keeps the order as it
 * was agreed.
 */
import { getCloudTime } from "../../../core/backend/cloudTime";
import type { Fields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import { createMutationMark } from "../../../local-first/outbox";
import { askCarriers } from "../../../shipping/quotes/askCarriers";
import { includedInCodChargeMode } from "../../../shipping/quotes/cashOnDelivery";
import { getGoodsCollection } from "../../../shipping/quotes/declaredValue";
import {
  applyIncludedShippingToOrder,
  finalizeIncludedShippingSnapshot,
  isStableIncludedShippingQuote,
} from "../../../shipping/quotes/includedShipping";
import { noOffices } from "../../../shipping/quotes/officePickup";
import { validateEnvios99QuoteForm } from "../../../shipping/quotes/quoteChecks";
import { type Envios99QuoteForm, keepTypedDetails } from "../../../shipping/quotes/quoteForm";
import type { Envios99QuoteResult } from "../../../shipping/quotes/quoteOptions";
import { buildEnvios99QuoteRequest } from "../../../shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../../../shipping/quotes/quoteSnapshot";
import { requoteOptionsWithIncludedShipping } from "../../../shipping/quotes/requoteOptions";
import { mergeSelectedQuoteIntoResult } from "../../../shipping/quotes/savedQuote";
import {
  describeCoveredCollection,
  refuseOtherCarrier,
  stabilizeIncludedShippingQuote,
} from "../../../shipping/quotes/stabilizeQuote";
import { getShippingChargeAmount } from "../../../shipping/shippingCharges";
import type { OrderShippingPanelState, ShippingDesk } from "../shippingDesk";
import { buildShippingLog } from "../shippingLog";
import { saveQuoteOnOrder } from "./saveQuoteOnOrder";
import { refuseInPanel, runPanelTask, showSavedOrder, updatePanel } from "./shippingPanelState";

/** Asks every carrier for its price. */
export async function quoteOrderShipping(desk: ShippingDesk): Promise<void> {
  // Checked before the task starts, so a form with faults costs no request and isn't reported as a
  // failed quote.
  if (isFormRefused(desk)) return;
  await runPanelTask(desk, {
    failure: "No se pudo cotizar el envio.",
    failedStatus: "quote_failed",
    async run({ order, form }) {
      const quoteInput = buildEnvios99QuoteRequest(order, form);
      const quoteResult = await askCarriers(desk.shell.getState().settings, order, quoteInput);
      // The form comes back from here along with the offers and replaces the panel's, so that the
      // form and the prices shown belong together.
      const offers = await requoteOptionsWithIncludedShipping({ order, form, quoteInput, quoteResult });
      const { result, quoteSnapshot } = offers;
      updatePanel(desk, order.id, { form: offers.form, result, quoteSnapshot, guideSnapshot: null });
    },
  });
}

/** Whether the form has faults. They are shown in the panel and over it. */
function isFormRefused(desk: ShippingDesk, changes: Partial<Envios99QuoteForm> = {}): boolean {
  // Without a panel, or while a task is running, the answer is true as well, but nothing is shown.
  // Callers can therefore simply stop on true.
  const { panel, isPanelBusy } = desk.state.getState();
  if (!panel || isPanelBusy) return true;
  // The changes are laid over the form for the check alone. This lets includeShippingInCollection
  // test the form it is about to use while the panel keeps its own.
  const errorMessage = validateEnvios99QuoteForm({ ...panel.form, ...changes }, panel.order);
  if (!errorMessage) return false;
  refuseInPanel(desk, panel.order.id, errorMessage);
  return true;
}

export async function selectOrderShippingQuote(desk: ShippingDesk, quoteId: string): Promise<void> {
  const { panel, isPanelBusy } = desk.state.getState();
  if (!panel?.result || isPanelBusy) return;
  // The order shown already contains another carrier's shipping, so a plain swap of the snapshot
  // would leave the old price in the total. Including starts over from the agreed order.
  if (panel.includeShippingCharge) {
    await includeShippingInCollection(desk, quoteId);
    return;
  }
  const quoteSnapshot = describeOffer(panel, panel.result, quoteId);
  // The snapshot has to be in the panel before coverCollection runs, which takes it from there and
  // not as an argument.
  updatePanel(desk, panel.order.id, { ...FRESH_CHOICE, quoteSnapshot });
  if (isCollected(panel.form, quoteSnapshot)) await coverCollection(desk);
}

/**
 * What belonged to the previous choice and must not outlive it: its guide, its error and the
 * offices to pick up from.
 */
const FRESH_CHOICE = { guideSnapshot: null, errorMessage: "", officePickupState: noOffices };

/**
 * Either side may say that the shipping is within what is collected: the form, or the offer that
 * was chosen.
 */
const isCollected = (form: Envios99QuoteForm, { shippingChargeMode }: Fields) =>
  [form.shippingChargeMode, shippingChargeMode].includes(includedInCodChargeMode);

/**
 * Asks no carrier: it rebuilds the request from the order and the form, and picks the offer from a
 * result that is already there. Order and form must be the ones the result is meant for, or the
 * snapshot would pair a price with another request.
 */
function describeOffer({ order, form }: PanelOrder, quoteResult: Envios99QuoteResult, selectedQuoteId: string): Fields {
  const quoteInput = buildEnvios99QuoteRequest(order, form);
  return buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult, selectedQuoteId });
}

type PanelOrder = Pick<OrderShippingPanelState, "order" | "form">;

/** Asks the chosen carrier again until what it collects pays for the goods too. */
function stabilizeOrderQuote(
  desk: ShippingDesk,
  { order, form, includeShippingCharge }: PanelOrder & { includeShippingCharge: boolean },
  quoteSnapshot: Fields,
) {
  const { settings } = desk.shell.getState();
  // The order given here is used for the requests too, so a caller that wants the agreed price as
  // the base must pass the agreed order. The buyer's charge may move only where the buyer pays the
  // shipping on top.
  return stabilizeIncludedShippingQuote({
    order,
    form,
    quoteSnapshot,
    allowShippingChargeChange: includeShippingCharge,
    quote: ({ quoteInput }) => askCarriers(settings, order, quoteInput),
  });
}

/**
 * For a shipping that comes out of what the carrier collects, without raising what the buyer pays.
 */
function coverCollection(desk: ShippingDesk): Promise<void> {
  return runPanelTask(desk, {
    failure: "No se pudo garantizar el recaudo minimo de esta transportadora.",
    async run(panel) {
      if (!panel.quoteSnapshot) return;
      const { form, result, quoteSnapshot, stabilized } = await stabilizeOrderQuote(desk, panel, panel.quoteSnapshot);
      const errorMessage = stabilized
        ? ""
        : "99Envios no devolvio un recaudo suficiente para productos + envio. Vuelve a cotizar o selecciona otra transportadora.";
      // An outcome that isn't stable is shown all the same, with the reason beside it, so that
      // another carrier can be chosen from the list. Where no new list came back, the old one
      // stays.
      const change = { form, result: result ?? panel.result, quoteSnapshot, guideSnapshot: null, errorMessage };
      updatePanel(desk, panel.order.id, change);
      if (stabilized) return;
      const { showNotification } = desk.shell.getState().actions;
      showNotification("No se pudo garantizar el recaudo minimo del envio seleccionado.", "error");
    },
  });
}

/** The buyer is to pay the shipping beyond what was agreed. The panel shows the order as it would be then. */
export async function includeShippingInCollection(desk: ShippingDesk, quoteId = ""): Promise<void> {
  const { panel, isPanelBusy } = desk.state.getState();
  const { showNotification } = desk.shell.getState().actions;
  if (!panel?.result || isPanelBusy) return;
  const { result, quoteSnapshot } = panel;
  // The id that was asked for goes first; without one, the offer chosen already is taken.
  const selectedId = firstText(quoteId, quoteSnapshot?.quoteId, quoteSnapshot?.providerQuoteId);
  if (!selectedId) {
    showNotification("Selecciona primero una transportadora para sumar el envio al pedido.", "error");
    return;
  }
  const included = { shippingChargeMode: includedInCodChargeMode } as const;
  // Checked with the mode that is about to be set, since the panel's form may still have another.
  if (isFormRefused(desk, included)) return;
  await runPanelTask(desk, {
    failure: "No se pudo recotizar incluyendo el envio.",
    async run() {
      // A shipping price that was added a moment ago must not be added twice.
      const originalOrder = panel.originalOrder ?? panel.order;
      // The goods alone, taken from the agreed order. With goods for 90,000 and a shipping of
      // 12,000 the panel shows 102,000; starting from that would lead to 114,000 or more.
      const baseDeclaredValue = String(getGoodsCollection(originalOrder));
      const form = { ...panel.form, ...included, baseDeclaredValue };
      const wanted = { order: originalOrder, form, includeShippingCharge: true };
      const chosen = describeOffer(wanted, result, selectedId);
      const settled = await stabilizeOrderQuote(desk, wanted, chosen);
      // This check and the next come before the panel is touched. When either stops the task, the
      // order keeps its total and the flag stays as it was.
      refuseOtherCarrier(chosen, settled);
      if (!settled.stabilized) {
        throw new Error("No se pudo estabilizar el recaudo. Vuelve a sumar el envío o selecciona otra transportadora.");
      }
      // Nothing is stored yet: the raised total is a preview until saveOrderShippingQuote. The
      // settled offer is merged into the list because asking again may have given it another id,
      // and it has to be found there when it is chosen once more.
      updatePanel(desk, originalOrder.id, {
        ...FRESH_CHOICE,
        includeShippingCharge: true,
        originalOrder,
        order: applyIncludedShippingToOrder(originalOrder, settled.quoteSnapshot),
        form: settled.form,
        result: mergeSelectedQuoteIntoResult(settled.result ?? result, settled.quoteSnapshot),
        quoteSnapshot: settled.quoteSnapshot,
      });
      showNotification(describeCoveredCollection(settled), "success");
    },
  });
}

/** False where it isn't on the order: the panel says why. */
export async function saveOrderShippingQuote(desk: ShippingDesk): Promise<boolean> {
  if (!desk.state.getState().panel?.quoteSnapshot || isFormRefused(desk)) return false;
  // An error within the task doesn't reach this function, so the flag is what tells the caller. It
  // turns true after the order is written and shown, and stays false on the other ways out.
  let isSaved = false;
  await runPanelTask(desk, {
    failure: "No se pudo guardar la cotizacion en el pedido.",
    failedStatus: "quote_save_failed",
    async run(panel) {
      const { order, originalOrder, includeShippingCharge } = panel;
      const { stabilized, ...settled } = await settleQuote(desk, panel);
      const { showNotification } = desk.shell.getState().actions;
      if (!stabilized) {
        const errorMessage =
          "No se pudo cerrar automaticamente el valor declarado final. Revisa la cotizacion antes de guardar.";
        // The settled values are shown though they weren't saved, so that somebody can see what
        // didn't come to rest.
        updatePanel(desk, order.id, { ...settled, guideSnapshot: null, errorMessage });
        showNotification("No se guardo la cotizacion porque 99Envios no devolvio un valor estable.", "error");
        return;
      }
      const quoteSnapshot = keepTypedDetails(settled.quoteSnapshot, panel.form, order);
      const savedAt = getCloudTime();
      // The agreed order goes along, not the preview: saving compares its total with the stored
      // one and adds the shipping itself. With 90,000 stored and 12,000 to include, a preview of
      // 102,000 would look like an order that changed meanwhile.
      const saved = await saveQuoteOnOrder(desk, {
        order: originalOrder ?? order,
        quoteSnapshot,
        savedAt,
        includeShippingCharge,
        log: buildQuoteLog(desk, order, quoteSnapshot, savedAt),
      });
      // The shipment is read back from the saved order, since it can hold more than was sent, such
      // as marks kept from an earlier attempt at a guide.
      showSavedOrder(desk, saved, { ...settled, quoteSnapshot: getEnvios99Shipment(saved) ?? quoteSnapshot });
      showNotification("Cotizacion 99Envios guardada en el pedido.", "success");
      isSaved = true;
    },
  });
  return isSaved;
}

/** The chosen offer as it can be kept: with a price for what will really be collected. */
async function settleQuote(desk: ShippingDesk, panel: OrderShippingPanelState) {
  const { order, form, result, includeShippingCharge } = panel;
  const quoteSnapshot = panel.quoteSnapshot ?? {};
  // No carrier is asked where the shipping isn't collected, or where the price has already been
  // settled for the amount collected. Otherwise the offer could have been priced for another
  // amount, and it is settled now.
  if (!isCollected(form, quoteSnapshot) || isStableIncludedShippingQuote(quoteSnapshot)) {
    const settled = finalizeIncludedShippingSnapshot(quoteSnapshot, order);
    return { form, result, quoteSnapshot: settled, stabilized: true };
  }
  const stable = await stabilizeOrderQuote(desk, panel, quoteSnapshot);
  return {
    form: stable.form,
    result: stable.result ?? result,
    quoteSnapshot: includeShippingCharge
      ? stable.quoteSnapshot
      : finalizeIncludedShippingSnapshot(stable.quoteSnapshot, order),
    stabilized: stable.stabilized,
  };
}

/** A log entry: who chose which carrier, and at what price. */
function buildQuoteLog(desk: ShippingDesk, order: StoreRow, quote: Fields, savedAt: string): StoreRow {
  // The mark gives the entry an id of its own, so a second quote for the same order doesn't
  // overwrite the first entry.
  const change = { id: `shipping-quote-${createMutationMark()}`, type: "shipping_quote_99envios", date: savedAt };
  // The common fields come first, so that those below win where both have one. The date and
  // updatedAt share the moment that is written on the order.
  return {
    ...buildShippingLog(desk, order, change),
    mode: firstText(quote.mode, "sandbox"),
    saleId: "",
    quoteId: toText(quote.quoteId),
    estimatedPrice: getShippingChargeAmount(quote),
    carrierName: toText(quote.carrierName),
    updatedAt: savedAt,
  };
}
