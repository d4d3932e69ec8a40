import type { ShippedOrder } from "../../core/rules/envios99Shipment";
import type { CustomerRecord } from "../../customers/customerRecord";

/**
 * The fields of an order that a quote reads. Orders can be of any version, so each field is checked where it is read.
 */
export interface ShippingOrder extends ShippedOrder {
  id?: unknown;
  storeId?: unknown;
  orderNumber?: unknown;
  status?: unknown;
  paymentMethod?: unknown;
  paymentStatus?: unknown;
  customerId?: unknown;
  customerName?: unknown;
  customerPhone?: unknown;
  customerDocument?: unknown;
  customerAddress?: unknown;
  customerSnapshot?: unknown;
  items?: unknown;
  subtotal?: unknown;
  discountAmount?: unknown;
  total?: unknown;
  shippingOrigin?: unknown;
  customOrder?: unknown;
}

const CART_PREVIEW_ID = "cart-preview";

/** Returns true for the cart, for which quotes are made before it becomes an order. */
export function isCartPreview({ id }: ShippingOrder): boolean {
  return id === CART_PREVIEW_ID;
}

interface CartToPreview {
  cart: readonly object[];
  selectedCustomer: CustomerRecord | null;
  paymentMethod?: string;
  cartSubtotal: number;
  discountPercent: number;
  discountAmount: number;
  hasShipping: boolean;
  shippingTotal: number;
  cartTotal: number;
  shippingOrigin: object | null;
}

/** Returns the cart in the form of an order, for functions that ask carriers about orders. */
export function buildCartPreviewOrder({
  cart,
  selectedCustomer,
  paymentMethod = "Efectivo",
  cartSubtotal,
  discountPercent,
  discountAmount,
  hasShipping,
  shippingTotal,
  cartTotal,
  shippingOrigin,
}: CartToPreview) {
  return {
    id: CART_PREVIEW_ID,
    orderNumber: "Carrito",
    status: "pending_shipping",
    paymentMethod,
    customerId: selectedCustomer?.id ?? "",
    customerName: selectedCustomer?.name || "Cliente por confirmar",
    customerSnapshot: selectedCustomer && { ...selectedCustomer },
    items: cart,
    subtotal: cartSubtotal,
    discountPercent,
    discountAmount,
    shipping: {
      enabled: hasShipping,
      amount: shippingTotal,
      city: selectedCustomer?.city ?? "",
      origin: shippingOrigin,
    },
    shippingOrigin,
    total: cartTotal,
  };
}
