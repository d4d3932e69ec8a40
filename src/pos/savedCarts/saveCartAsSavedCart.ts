import { getCloudTime } from "../../core/backend/cloudTime";
import { cutText, firstText } from "../../core/rules/text";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import type { PosStores } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import type { SaleInCommit } from "../sale/saleInCommit";
import { MOST_SAVED_CARTS } from "../storage/localSavedCarts";
import { approveCart } from "./cartApproval";
import { isOvertakenCart } from "./cartArrival";
import { listSavedCart, nameSavedCart, putCartAside, sendSavedCart } from "./putCartAside";
import { isSharedCart, type SavedCart } from "./savedCart";
import { findLoadedSavedCart } from "./savedCartLists";
import { describeCart } from "./savedCartRecord";

const LONGEST_NAME = 120;

const ORIGINAL_GONE = "El pedido guardado original ya no esta disponible. Puedes guardarlo como uno nuevo.";
const DEVICE_FULL = `Ya hay ${MOST_SAVED_CARTS} pedidos guardados solo en este dispositivo. Cobra o elimina uno para guardar otro.`;

/** The oldest would go to make room, and nobody else has it. */
const isDeviceFull = (carts: readonly SavedCart[]) =>
  carts.filter(({ cloudSynced }) => !cloudSynced).length >= MOST_SAVED_CARTS;

interface SaveOptions {
  /** Replaces the saved cart that this one came from, under its name. */
  updateLoadedSavedCart?: boolean;
}

/** Puts the cart aside for later, also without a network. */
export function saveCartAsSavedCart(
  stores: PosStores,
  { updateLoadedSavedCart = false }: SaveOptions = {},
): Promise<boolean> {
  const { sale, shell } = stores;
  const { settings, actions } = shell.getState();
  const previous = updateLoadedSavedCart ? findLoadedSavedCart(sale.getState(), settings) : undefined;
  return putCartAside(stores, {
    busyLabel: "Guardando pedido...",
    failureMessage: settings.restaurantMode ? "No se pudo guardar el borrador" : "No se pudo guardar el pedido",
    isRefused({ sale: { deviceSavedCarts } }) {
      const problem = updateLoadedSavedCart
        ? !previous && ORIGINAL_GONE
        : isDeviceFull(deviceSavedCarts) && DEVICE_FULL;
      if (problem) actions.showNotification(problem, "error");
      return Boolean(problem);
    },
    async store(commit) {
      const savedCart = buildSavedCart(commit, previous);
      const approval = approveCart(commit, savedCart);
      const kept = await sendIfPossible(commit, savedCart, approval);
      // If neither the device nor the cloud has stored it, the cart would be lost.
      if (!listSavedCart(stores, kept) && !kept.cloudSynced) throw new Error("saved-cart-not-stored");
      return {
        savedCart: kept,
        notice: describeOutcome(kept, settings, {
          isUpdate: previous !== undefined,
          needsApproval: approval !== undefined,
        }),
      };
    },
  });
}

function buildSavedCart(commit: SaleInCommit, previous: SavedCart | undefined): SavedCart {
  const now = getCloudTime();
  const { restaurantMode } = commit.shell.settings;
  const name = cutText((previous?.name ?? commit.sale.savedCartName).trim(), LONGEST_NAME);
  return {
    ...previous,
    ...describeCart(commit, previous?.id ?? nameSavedCart(commit)),
    name: name || `${restaurantMode ? "Borrador" : "Pedido"} ${new Date().toLocaleTimeString()}`,
    status: "saved",
    source: "manual_pos_saved_cart",
    localOnly: true,
    cloudSynced: false,
    // If this change doesn't arrive, the others still have the cart's former state.
    syncedAt: previous && isSharedCart(previous) ? firstText(previous.syncedAt, previous.updatedAt) : "",
    earlierStates: previous ? commit.sale.loadedSavedCartStates : [],
    date: firstText(previous?.date, previous?.createdAt) || now,
    createdAt: firstText(previous?.createdAt, previous?.date) || now,
    updatedAt: now,
  };
}

async function sendIfPossible(
  commit: SaleInCommit,
  savedCart: SavedCart,
  approval: DiscountRequest | undefined,
): Promise<SavedCart> {
  if (!commit.shell.settings.cloudSyncEnabled) return savedCart;
  try {
    return await sendSavedCart(commit, savedCart, "pos-saved-cart-saved", approval);
  } catch (error) {
    if (isOvertakenCart(error)) throw error;
    console.warn("El carrito guardado no llegó a la nube:", error);
    return savedCart;
  }
}

type Notice = [text: string, type?: "success" | "error"];

function describeOutcome(
  { cloudSynced }: SavedCart,
  { restaurantMode, cloudSyncEnabled }: PosSettings,
  { isUpdate, needsApproval }: { isUpdate: boolean; needsApproval: boolean },
): Notice {
  const what = restaurantMode ? "Borrador" : "Pedido";
  // Only one message is visible at a time, and this is the important one: others won't find the cart.
  if (cloudSyncEnabled && !cloudSynced) {
    const missing = needsApproval
      ? "Sus precios no quedaron aprobados para caja: guárdalo de nuevo con internet."
      : "No se pudo sincronizar entre dispositivos.";
    return [`${what} guardado localmente. ${missing}`, "error"];
  }
  if (isUpdate) {
    return [
      restaurantMode
        ? "Borrador actualizado bajo el mismo nombre."
        : "Pedido guardado actualizado bajo el mismo nombre.",
    ];
  }
  if (restaurantMode) return [`Borrador guardado ${cloudSynced ? "y sincronizado" : "en este dispositivo"}.`];
  return [
    cloudSynced
      ? "Pedido guardado y sincronizado para actualizarlo en otros dispositivos"
      : "Pedido guardado para procesarlo después",
  ];
}
