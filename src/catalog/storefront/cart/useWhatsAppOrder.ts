import type { BuyerSnapshot } from "../checkout/checkoutRecords";
import { countBuyerStep } from "../services/buyerSteps";
import type { CartPrice } from "./cartPrice";
import { leavesPageForChat, openChat } from "./openChat";
import type { OrderWindowsProps } from "./orderWindowsProps";
import { describeOrderFailure, finishWhatsAppOrder, registerWhatsAppOrder, type WhatsAppOrder } from "./whatsAppOrder";

type OrderSource = Pick<OrderWindowsProps, "catalog" | "modes" | "cart" | "steps" | "navigation" | "tell"> & {
  price: CartPrice;
  reviewCart: (error: unknown) => boolean;
};

export function describeWhatsAppOrder(
  { catalog, modes, cart, price }: Pick<OrderSource, "catalog" | "modes" | "cart" | "price">,
  buyer: BuyerSnapshot,
): WhatsAppOrder {
  const { lines, delivery, isFetched } = cart;
  const catalogMode = modes.isWholesale ? "wholesale" : "retail";
  const source = modes.onlineStore === "open" ? "premium_store_public" : "basic_catalog_public";
  const { isRestaurant } = modes;
  return { catalog, lines, catalogMode, source, price, delivery, isFetched, isRestaurant, buyer };
}

/**
 * Registers the order, then opens the chat with the store. The cart is kept until the chat opens, so that another try
 * sends the same order.
 */
export function useWhatsAppOrder({ catalog, modes, cart, steps, navigation, tell, price, reviewCart }: OrderSource) {
  return async (buyer: BuyerSnapshot): Promise<void> => {
    if (cart.lines.length === 0) return tell({ msg: "Agrega productos antes de crear el pedido.", type: "warning" });
    if (!buyer.id) {
      return tell({ msg: "No se pudo vincular el pedido con tus datos. Intenta nuevamente.", type: "error" });
    }
    const order = describeWhatsAppOrder({ catalog, modes, cart, price }, buyer);
    const registered = await registerWhatsAppOrder(order).catch((error: unknown) => {
      console.error(error);
      if (!reviewCart(error)) tell({ msg: describeOrderFailure(error), type: "error" });
      return undefined;
    });
    if (!registered) return;

    const { id, chatUrl } = registered;
    countBuyerStep("order_submitted", { value: price.total }, { dedupeKey: `order:${id}` });
    const finish = () => {
      finishWhatsAppOrder(order);
      cart.clear();
      steps.leaveOrder();
    };
    const goToChat = async () => {
      if (!leavesPageForChat()) return openChat(chatUrl);
      // Opening the chat leaves this page, so its remaining steps come first.
      steps.leaveOrder();
      await navigation.settle();
      return openChat(chatUrl);
    };
    if (await goToChat()) {
      finish();
      const action = { label: "Abrir WhatsApp", onClick: () => void openChat(chatUrl) };
      return tell({ msg: "Pedido creado. Abriendo WhatsApp...", action });
    }
    // Some time after a tap, the browser blocks new windows, so the buyer has to tap once more.
    const msg = "El pedido fue creado, pero no pudimos abrir WhatsApp. Intenta nuevamente.";
    const action = { label: "Abrir WhatsApp", onClick: () => openChat(chatUrl) && finish() };
    tell({ msg, type: "warning", action });
  };
}
