/*
 * Supplies the Spanish wording of the checkout for one page. `getCheckoutTexts` picks one of two
 * complete sets by `restaurantMode`, so a component reads a text by its key without asking what
 * kind of store it serves. The wording for payment at the door is built apart from these sets,
 * because it depends on a label that the store may choose. Both functions work from the page's
 * fields alone and keep nothing between calls.
 */
import { toText } from "../../../core/rules/text";
import type { CheckoutPage } from "./checkoutState";

/** The texts for restaurants, which take a "pedido" of dishes. Any other store takes an "orden" of products. */
const RESTAURANT_TEXTS = {
  verified: "El pedido se crea solo al confirmar el metodo de pago.",
  pickup: "Recoger en el restaurante",
  shipping: "Domicilio",
  pickupNote: "Debes contactar al restaurante después del pago para acordar la recogida.",
  starting: "Creando tu pedido de forma segura...",
  quotingShipping: "Cotizando domicilio...",
  quotingPickup: "Validando pedido...",
  assigned: "Domicilio asignado por el restaurante",
  goods: "Platos y bebidas",
  create: "Crear pedido",
  order: "Pedido",
  created: "Pedido creado",
  reserved: "Tu pedido quedó reservado.",
  reference: "Referencia del pedido",
  finalShipping: "Domicilio",
  thisOrder: "este pedido",
  ofThisOrder: "del pedido",
  store: "el restaurante",
};

/**
 * The restaurant's texts define the keys. A key added there must also be added to `STORE_TEXTS`,
 * or the code no longer compiles.
 */
export type CheckoutTexts = typeof RESTAURANT_TEXTS;

const STORE_TEXTS: CheckoutTexts = {
  verified: "La reserva se crea solo al confirmar el metodo de pago.",
  pickup: "Recoger",
  shipping: "Envio",
  pickupNote: "Debes contactar a la tienda después del pago para acordar la recogida en sus instalaciones.",
  starting: "Creando tu orden de forma segura...",
  quotingShipping: "Cotizando envio...",
  quotingPickup: "Validando carrito...",
  assigned: "Envio asignado por la tienda",
  goods: "Productos",
  create: "Crear orden",
  order: "Orden",
  created: "Orden creada",
  reserved: "El inventario esta reservado.",
  reference: "Referencia de orden",
  finalShipping: "Envio final",
  thisOrder: "esta orden",
  ofThisOrder: "de la orden",
  store: "la tienda",
};

export const getCheckoutTexts = ({ restaurantMode }: Pick<CheckoutPage, "restaurantMode">) =>
  restaurantMode ? RESTAURANT_TEXTS : STORE_TEXTS;

const CASH_ON_DELIVERY = "Contra entrega";

/** Returns the texts for payment at the door. Stores may give it a name of their own, such as "Al recibir". */
export function describeCashOnDelivery({ cashOnDeliveryLabel }: Pick<CheckoutPage, "cashOnDeliveryLabel">) {
  // Trimming comes before the cut, so leading spaces don't use up the 40 characters. A label of
  // nothing but spaces becomes empty and falls back to "Contra entrega".
  const label = toText(cashOnDeliveryLabel).trim().slice(0, 40) || CASH_ON_DELIVERY;
  // The label stands in the middle of the sentences below: "Al recibir" gives "Confirmar al
  // recibir" and "Pedido al recibir creado".
  const inside = label.toLocaleLowerCase("es-CO");
  return {
    label,
    calculating: `Calculando ${inside}`,
    activating: `Activando ${inside}`,
    confirm: `Confirmar ${inside}`,
    created: `Pedido ${inside} creado`,
  };
}
