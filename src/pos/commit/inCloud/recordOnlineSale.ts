import { getDocFromServer } from "firebase/firestore";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { toFields } from "../../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../../core/rules/methodNames";
import { toText } from "../../../core/rules/text";
import { withoutOtherWindows } from "../../../core/runtime/otherWindows";
import { withTimeout } from "../../../core/runtime/timeLimits";
import { getLocalDbRecord } from "../../../local-first/localDatabase";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import type { PosStores } from "../../sale/posSaleState";
import { beginAttempt, toSaleAttempt } from "../../sale/saleIdentity";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { findChangedCart } from "../../savedCarts/cartArrival";
import { forgetSavedCart, showChangedSavedCart } from "../../savedCarts/knownSavedCarts";
import { findSoldCart, getSoldRecord } from "../onDevice/findSoldCart";
import { takeSoldLines } from "../onDevice/soldCart";
import { describeOnlineSale } from "../onDevice/storedSaleMessage";
import { storeSale } from "../onDevice/storeSale";
import { recordPosSaleFailure } from "../saleFailure";
import { mayFollowLater } from "../saleRoute";
import { buildTransaction, getTransactionType } from "../transactionPayload";
import type { UnstoredPayload } from "../transactionRecords";
import { isCartSourceGone } from "./cartSources";
import { keepOnlineSale, prepareOnlineSale } from "./onlineSaleCommit";
import {
  describeSaleProcessingError,
  isUnansweredError,
  SOURCE_CHANGED_MESSAGE,
  SOURCE_GONE_MESSAGE,
  UNANSWERED_SALE_MESSAGE,
} from "./saleErrorMessages";
import { followUnansweredChange } from "./unansweredChange";
import { findUnansweredSale, type KnownSale } from "./unansweredSale";

const SEARCH_LIMIT_MS = 12_000;

export interface RecordedSale {
  /** The number for its receipt. A changed sale gets none. */
  orderNumber?: string;
  /** The message for the cashier. */
  notice: string;
  /** The order that was written with the sale, or instead of one. */
  order?: OrderRecord | null;
  /** An order whose goods were exchanged after its parcel had left. The new ones go in a second parcel. */
  sentAgain?: OrderRecord | null;
}

/**
 * Records the cart in the cloud first:
 *
 *   answer lost before? ── found there ──► done
 *          │
 *   prepare ──► send ──► keep on the device ──► done
 *      └───────────┴── no network ──► a plain sale is stored on the device, as the same sale
 *
 * Undefined when nothing is left to do for this cart: the cloud refused it and somebody was told why, or it was sold.
 * The cloud would answer another window with the same cart as it answers this one, whatever that sells.
 */
export function recordOnlineSale(stores: PosStores, commit: SaleInCommit): Promise<RecordedSale | undefined> {
  const { identity } = commit.sale;
  return withoutOtherWindows(`quorvi-sale-${identity?.mark}`, async () => {
    // A sale that this window has sent is finished like any other, even if the device has heard of it since.
    const isUnsent = identity && !identity.isUnanswered;
    const known = isUnsent && (await findSoldCart(identity, getLocalDbRecord).catch(() => undefined));
    if (!known) return sendSale(stores, commit);
    takeSoldLines(stores, getSoldRecord(known), true);
    return undefined;
  });
}

async function sendSale(stores: PosStores, commit: SaleInCommit): Promise<RecordedSale | undefined> {
  const { sale } = stores;
  const { identity: earlier } = commit.sale;
  const transactionType = getTransactionType(commit);
  let phase = "inventory-plan";
  try {
    const { shippingOwnerUid } = commit.shell.settings;
    const known =
      earlier?.isUnanswered && (await withTimeout(findUnansweredSale(shippingOwnerUid, earlier), SEARCH_LIMIT_MS));
    if (known) return await settleKnownSale(stores, commit, known);

    if (await withTimeout(isCartSourceGone(commit), SEARCH_LIMIT_MS)) {
      forgetSavedCart(stores, commit.sale.loadedSavedCartId);
      commit.shell.actions.showNotification(SOURCE_GONE_MESSAGE, "error");
      return undefined;
    }

    const changed = await withTimeout(
      findChangedCart(commit.sale, commit.shell.settings, getDocFromServer),
      SEARCH_LIMIT_MS,
    );
    if (changed) {
      showChangedSavedCart(stores, changed);
      commit.shell.actions.showNotification(SOURCE_CHANGED_MESSAGE, "error");
      return undefined;
    }

    const identity = beginAttempt(earlier);
    sale.setState({ identity });
    const { payload, buyer, send } = await prepareOnlineSale(commit, toSaleAttempt(identity, transactionType));
    phase = transactionType === "sale" ? "commit-sale" : "commit-order";
    const sending = awaitCloudWrite(() => {
      // The missing answer is noted before the sale leaves: the power can fail while the cloud answers.
      sale.setState({ identity: { ...identity, isUnanswered: true } });
      return send();
    });
    await sending.catch((error) => {
      if (!isUnansweredError(error)) sale.setState({ identity });
      throw error;
    });
    await keepOnlineSale(commit, payload, { buyer });
    const { orderNumber } = identity;
    return { orderNumber, notice: describeOnlineSale(payload, orderNumber), order: payload.order };
  } catch (error) {
    return settleFailure(stores, commit, error, phase);
  }
}

/**
 * Finishes a sale that arrived although its answer was lost. Articles that were added to the cart since are still to be
 * sold.
 */
async function settleKnownSale(
  stores: PosStores,
  commit: SaleInCommit,
  { payload, sold }: KnownSale,
): Promise<RecordedSale | undefined> {
  await keepOnlineSale(commit, payload, { isStockCounted: true });
  const { clientMutationId = "", orderNumber, createdAt } = sold;
  const shown = buildTransaction(commit, { clientMutationId, orderNumber, startedAt: createdAt });
  if (isSameSale(payload, shown)) {
    return { orderNumber, notice: describeOnlineSale(payload, orderNumber), order: payload.order };
  }
  takeSoldLines(stores, sold, true);
  return undefined;
}

/** Whether both have the same goods, customer and money. */
function isSameSale(known: UnstoredPayload, shown: UnstoredPayload): boolean {
  const [first, second] = [known, shown].map((payload) => {
    const { customerId, paymentMethod, total, items = [] } = payload.sale ?? payload.order ?? {};
    const lines = items.map(({ productId, name, variantId, quantity, price }) => [
      productId,
      name,
      variantId,
      quantity,
      price,
    ]);
    return JSON.stringify([customerId, paymentMethod, total, lines]);
  });
  return first === second;
}

async function settleFailure(
  stores: PosStores,
  commit: SaleInCommit,
  error: unknown,
  phase: string,
): Promise<RecordedSale | undefined> {
  console.error("Error al procesar venta:", error);
  recordPosSaleFailure(commit, error, { phase });
  if (isUnansweredError(error) && mayFollowLater(commit)) {
    try {
      const stored = await storeSale(stores, commit);
      if (!stored) return undefined;
      const orderNumber = getSoldRecord(stored).orderNumber;
      const notice = `Venta ${orderNumber} guardada localmente. Se sincronizara de forma segura al recuperar conexion.`;
      return { orderNumber, notice, order: stored.order };
    } catch (storageError) {
      console.error("No se pudo proteger la venta en la cola local:", storageError);
    }
  }
  const { actions } = commit.shell;
  followUnansweredChange(actions, error, "pos-sale-unanswered");
  actions.showNotification(describeFailure(commit, error, phase), "error");
  return undefined;
}

function describeFailure({ sale, shell }: SaleInCommit, error: unknown, phase: string): string {
  if (isUnansweredError(error)) return UNANSWERED_SALE_MESSAGE;
  if (sale.paymentMethod === STORE_CREDIT_METHOD) {
    const reason = toText(toFields(error).quorviInventorySyncMessage);
    return reason || "No se pudo crear el fiado. No se aplicaron cambios.";
  }
  return describeSaleProcessingError(error, phase, shell.settings.restaurantMode);
}
