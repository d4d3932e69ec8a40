/*
 * Supplies checkout tests with a page, a payment method and a quote whose amounts agree: one lamp
 * at 80,000 plus 12,000 for shipping makes 92,000. The builders spread the given changes last, so
 * a test names only the fields it cares about. Nothing is recalculated, so a changed price needs
 * its subtotals and totals changed too.
 */
import type { CatalogCartLine } from "../../cart/catalogCartLine";
import type { BuyerSnapshot, CheckoutPaymentMethod, CheckoutQuote } from "../checkoutRecords";
import type { CheckoutPage } from "../checkoutState";

/** Test data for the payment: a buyer with one lamp in the cart, and the prices that the cloud answers with. */
export const buyer: BuyerSnapshot = {
  id: "form-1",
  name: "Marta Ríos",
  phone: "3001234567",
  document: "1020304050",
  email: "marta@correo.com",
  address: "Calle 10 # 4-20",
  neighborhood: "Centro",
  city: "Medellín",
  department: "Antioquia",
  answers: [],
  localityCode: "05001000",
};

/**
 * The cast through unknown turns off the check against CatalogCartLine, so the compiler doesn't
 * report a field that is missing here.
 */
export const lamp = {
  id: "lamp",
  cartKey: "lamp",
  name: "Lámpara",
  price: 80_000,
  quantity: 1,
  stock: 5,
  variantId: "",
  variantName: "",
  addonIds: [],
  addonNames: [],
  addonsSelected: [],
} as unknown as CatalogCartLine;

export const describePage = (changes: Partial<CheckoutPage> = {}): CheckoutPage => ({
  catalogId: "luz-del-sur",
  items: [lamp],
  catalogMode: "retail",
  customer: buyer,
  restaurantMode: false,
  returnedSessionId: "",
  whatsappBase: "https://wa.me/573001112233",
  whatsappOrderEnabled: true,
  pickupEnabled: true,
  initialDeliveryMode: "shipping",
  modeWithoutCarriers: "shipping",
  cartSubtotal: 80_000,
  cashOnDeliveryLabel: "Contra entrega",
  restaurantDeliveryQuote: null,
  promotionCode: "",
  promotionCampaignId: "",
  promotionSignature: "",
  onRememberOrder() {},
  onOrderCreated() {},
  onPaymentOver() {},
  onRefused: () => false,
  onOpenTracking() {},
  onFallbackToWhatsApp() {},
  ...changes,
});

/**
 * The id follows the provider in the changes, so methods of different providers get different ids.
 * Without one it is empty, although the provider itself has a default.
 */
export const describeMethod = (changes: Partial<CheckoutPaymentMethod>): CheckoutPaymentMethod => ({
  id: changes.provider ?? "",
  provider: "wompi",
  label: "",
  isDefault: false,
  subtotal: 80_000,
  shipping: 12_000,
  adjustmentAmount: 0,
  total: 92_000,
  ...changes,
});

export const describeQuote = (changes: Partial<CheckoutQuote> = {}): CheckoutQuote => ({
  subtotal: 80_000,
  originalSubtotal: 80_000,
  discountAmount: 0,
  promotion: null,
  shipping: 12_000,
  total: 92_000,
  cashOnDeliveryPolicy: { enabled: true, minimumSubtotal: 0 },
  ...changes,
});
