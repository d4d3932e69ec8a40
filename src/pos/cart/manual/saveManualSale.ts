/*
 * Records one typed charge as a sale in the device's database, without changing the cart that is
 * kept there. The input is checked first; then commitSaleLocally gets a lookup for a sale already
 * stored under the attempt's id and a builder for a new one. The builder starts from the sale
 * state, clears the cart's part and adds its own line. Refused input and a failed commit both end
 * in a notice and false, so the caller can repeat the attempt.
 */
import { generateOrderCode, generateShortId } from "../../../core/rules/codes";
import { CASH_ON_DELIVERY_METHOD, MIXED_PAYMENT_METHOD, STORE_CREDIT_METHOD } from "../../../core/rules/methodNames";
import { subtractAmount } from "../../../core/rules/recordAmounts";
import { capitalizeWords } from "../../../core/rules/text";
import { runWithBusyIndicator } from "../../../core/runtime/busyIndicator";
import { createClientMutationId } from "../../../local-first/outbox";
import type { SaleRecord } from "../../../sales/records/saleRecords";
import { commitSaleLocally } from "../../commit/onDevice/localSaleCommit";
import { buildSaleRecord } from "../../commit/saleRecord";
import type { SaleAttempt } from "../../commit/transactionFields";
import { markLocalRecord } from "../../commit/transactionPayload";
import { getDebtor } from "../../credit/creditSetup";
import { listPaymentMethods } from "../../payment/paymentMethods";
import type { PosStores } from "../../sale/posSaleState";
import { clearedCart, type PosSaleState } from "../../sale/posSaleState";
import type { PosSettings, PosShell } from "../../sale/posShell";
import { readSaleInCommit } from "../../sale/saleInCommit";

/** Money taken in a store that keeps no inventory, as it is typed. */
export interface TypedQuickSale {
  name: string;
  price: string;
  profit: string;
}

/** Payment methods that need neither shares nor instalments. */
export function listQuickSaleMethods(settings: PosSettings): string[] {
  return listPaymentMethods(settings).filter(
    (method) => method !== MIXED_PAYMENT_METHOD && method !== STORE_CREDIT_METHOD,
  );
}

/** The cart on the device may be waiting to be paid in a way that a quick sale doesn't know. */
export function getQuickSaleMethod({ paymentMethod }: PosSaleState, settings: PosSettings): string {
  const methods = listQuickSaleMethods(settings);
  // A cart waiting for a mixed payment gets the first method of the list here. "Efectivo" is used
  // only if the list is empty.
  return methods.includes(paymentMethod) ? paymentMethod : (methods[0] ?? "Efectivo");
}

export function beginQuickSale(): SaleAttempt {
  // Id, order number and start time are fixed together, before the first try, so that each retry
  // describes the same sale. The id is also the key under which findKnown looks it up.
  return {
    clientMutationId: createClientMutationId("manual-sale"),
    orderNumber: generateOrderCode(),
    startedAt: new Date().toISOString(),
  };
}

/** Records one charge, on the device first. Tells whether it did: what failed is tried again with the same attempt. */
export async function saveManualSale(
  { sale, shell }: PosStores,
  typed: TypedQuickSale,
  attempt: SaleAttempt,
): Promise<boolean> {
  // Taken once, before anything is awaited: customer and payment method are those at the moment of
  // saving, even if the store changes while the commit runs. The method checked below is thus the
  // one recorded.
  const state = sale.getState();
  const { settings, actions } = shell.getState();
  const { restaurantMode, cloudSyncEnabled } = settings;
  const say = (shopText: string, restaurantText: string) => (restaurantMode ? restaurantText : shopText);
  const refuse = (text: string) => {
    actions.showNotification(text, "error");
    return false;
  };
  // Written as a negated comparison so that text which is no number is refused too: Number("abc")
  // is NaN, and NaN > 0 is false. An empty price becomes 0 and is refused as well.
  if (!typed.name.trim() || !(Number(typed.price) > 0)) {
    return refuse(say("Completa item y valor de venta", "Completa el concepto y el valor cobrado"));
  }
  // Checked with the method that will be recorded, which can differ from the one in the store when
  // that isn't offered for quick sales.
  if (getQuickSaleMethod(state, settings) === CASH_ON_DELIVERY_METHOD && !getDebtor(state)) {
    return refuse("Contra entrega requiere un cliente registrado.");
  }
  try {
    const { stored } = await runWithBusyIndicator(say("Guardando movimiento...", "Registrando cobro..."), () =>
      commitSaleLocally(shell.getState(), {
        clientMutationId: attempt.clientMutationId,
        transactionType: "sale",
        lines: [],
        // Covers a try that wrote the sale but lost its answer. The sale found under the attempt's
        // id is handed back as the known result; when there is none, the result is empty.
        async findKnown(transaction) {
          const known = await transaction.get<SaleRecord>("sales", attempt.clientMutationId);
          return known && { transactionType: "sale", sale: known };
        },
        // The charge takes nothing from stock, so itemsToSell is empty, like the lines above. The
        // sale's own line exists only in its record.
        build: () => ({
          transactionType: "sale",
          sale: buildManualSale(state, shell.getState(), typed, attempt),
          itemsToSell: [],
        }),
      }),
    );
    // The number of the sale that is really stored comes first; the attempt's number is the
    // fallback when the result holds no sale.
    const code = stored.sale?.orderNumber ?? attempt.orderNumber;
    actions.showNotification(
      cloudSyncEnabled
        ? `${say("Movimiento", "Cobro")} ${code} ${say("guardado", "registrado")}. Sincronizando...`
        : `${say("Movimiento", "Cobro")} ${code} guardado en este dispositivo`,
    );
    return true;
  } catch (error) {
    console.error("No se pudo guardar el movimiento:", error);
    return refuse(say("No se pudo guardar el movimiento", "No se pudo registrar el cobro"));
  }
}

/** A sale of one line, beside whatever cart is kept on the device, and at the price that was typed. */
function buildManualSale(
  state: PosSaleState,
  shell: PosShell,
  typed: TypedQuickSale,
  attempt: SaleAttempt,
): SaleRecord {
  const { selectedCustomer, customerSearch, financeWalletId } = state;
  const paymentMethod = getQuickSaleMethod(state, shell.settings);
  // Spread after clearedCart when the commit is read, so these four values survive whatever it
  // resets. The method is the one resolved for quick sales, not the raw one from the store.
  const kept = { selectedCustomer, customerSearch, financeWalletId, paymentMethod };
  const price = Number(typed.price);
  // The form asks for the profit, but a line stores its cost. A price of 20,000 with a profit of
  // 5,000 gives a cost of 15,000; an empty profit counts as 0 and makes the cost equal to the
  // price.
  const line = {
    id: `manual-${generateShortId()}`,
    name: capitalizeWords(typed.name).trim(),
    price,
    cost: subtractAmount(price, Number(typed.profit) || 0),
    quantity: 1,
    manual: true,
  };
  // Another day was chosen for what is in the cart, and not for this sale.
  const settings = { ...shell.settings, cardSurchargeEnabled: false, backdatedSaleDate: "" };
  // The order matters: later parts win, so the new line comes last and replaces any cart. With the
  // surcharge switched off, 20,000 paid by card stays 20,000.
  const commit = readSaleInCommit({ ...state, ...clearedCart, ...kept, cart: [line] }, { ...shell, settings });
  return {
    ...buildSaleRecord(commit, attempt),
    manualMode: true,
    localFirst: { ...markLocalRecord(commit, attempt), operation: "create" },
  };
}
