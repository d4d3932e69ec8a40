/*
 * Renders one button per checkout situation and opens the dialog against a client built from the
 * functions below. The opened name is the only state: it selects an entry of CASES, whose `cloud`
 * functions replace the shared ones and whose `page` values go into the order. The shared
 * functions depend on each other's values: the quote id made by `shippingOptions` tells `quote`
 * whether shipping is final, and the method id given to `start` decides which payment details come
 * back.
 */
import { useState } from "react";
import { CheckoutDialog } from "../src/catalog/storefront/checkout/CheckoutDialog";
import type { CheckoutStartRequest } from "../src/catalog/storefront/checkout/checkoutRecords";
import type { CheckoutServices } from "../src/catalog/storefront/checkout/checkoutState";
import {
  describeMethod,
  describePage,
  describeQuote,
} from "../src/catalog/storefront/checkout/testing/checkoutStandIns";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

/**
 * The two transfers share a provider, so their ids tell them apart in `start`. Amounts follow the
 * quote: 80,000 of goods and 12,000 of shipping make 92,000, then 92,000 + 2,760 = 94,760 for
 * wompi, and 80,000 + 15,000 = 95,000 on delivery.
 */
const methods = [
  describeMethod({
    provider: "transfer",
    id: "key",
    transferMethod: "breb",
    bank: "Nequi",
    transferKeyMasked: "@luz***",
  }),
  describeMethod({ provider: "transfer", id: "account", bank: "Bancolombia", numberMasked: "•••• 4821" }),
  describeMethod({ provider: "wompi", adjustmentAmount: 2_760, total: 94_760 }),
  describeMethod({ provider: "cashondelivery", shipping: 15_000, total: 95_000 }),
];

const transfer = {
  orderId: "CAT-260305-7K2M",
  total: 92_000,
  accountType: "savings",
  bank: "Bancolombia",
  paymentWindowMinutes: 60,
  holderName: "Luz Marina Restrepo Arango",
  holderDocumentType: "CC",
  holderDocument: "43567890",
  instructions: "Envía el comprobante por WhatsApp.\nNo recibimos consignaciones en corresponsal.",
};
/**
 * The spread comes first so that the fields after it win. The detail that doesn't apply is empty
 * text, here and in `key`.
 */
const account = { ...transfer, transferMethod: "account", accountNumber: "03125484821", transferKey: "" };
const key = {
  ...transfer,
  transferMethod: "breb",
  accountNumber: "",
  transferKey: "@luzdelsur",
  transferKeyType: "phone",
};

/**
 * Never settles, so whoever awaits it stays in its waiting state.
 */
const never = () => new Promise<never>(() => {});
/**
 * The code goes under `details`, unlike in `loseAnswer`, where it is on the error itself. Both are
 * functions because a rejected promise created at load would be reported as unhandled.
 */
const refuse = (message: string, code = "") => Promise.reject(Object.assign(new Error(message), { details: { code } }));
const loseAnswer = () => Promise.reject(Object.assign(new Error(), { code: "functions/unavailable" }));

/** Answers after a moment, like a real cloud. */
const cloud = {
  async shippingOptions({ paymentMode = "" }) {
    const isCollected = paymentMode !== "";
    // Only a request with a payment mode waits these three seconds; the plain one answers at once.
    if (isCollected) await new Promise((resolve) => setTimeout(resolve, 3_000));
    const option = { id: "a", carrierName: "Interrapidísimo", estimatedPrice: isCollected ? 15_000 : 12_000 };
    const expiresAt = new Date(Date.now() + 3_600_000).toISOString();
    // The mode becomes the start of the id: without one the id is "1", and with one that begins
    // with "cash" the id does too, which `quote` looks for.
    return { quoteId: `${paymentMode}1`, expiresAt, options: [option], cashOnDelivery: isCollected };
  },
  async quote({ delivery }: { delivery: { shippingQuoteId: string } }): Promise<object> {
    const finalShippingQuote = delivery.shippingQuoteId.startsWith("cash");
    // 88,900 − 8,900 leaves the 80,000 on which the totals of the methods rest.
    const quote = describeQuote({
      originalSubtotal: 88_900,
      discountAmount: 8_900,
      promotion: { name: "Semana de la luz" },
    });
    // The flag goes on copies, so the shared `methods` don't keep it from one quote to the next.
    return { quote, methods: methods.map((method) => ({ ...method, finalShippingQuote })) };
  },
  async start({ methodId }: CheckoutStartRequest) {
    const session = {
      id: "session",
      orderId: transfer.orderId,
      status: "pending_gateway",
      total: 92_000,
      checkout: {},
    };
    if (methodId === "wompi") return { session };
    // Any id other than "key" that gets here receives the account details.
    if (methodId !== "cashondelivery") return { session, transfer: methodId === "key" ? key : account };
    const { carrierName, ...order } = { ...transfer, carrierName: "Interrapidísimo", shipping: 15_000, total: 95_000 };
    return { session, cashOnDelivery: { ...order, carrierName } };
  },
  async status(): Promise<object> {
    return { session: { id: "session", orderId: transfer.orderId, status: "approved", total: 92_000 } };
  },
  async restaurantOrderSubscribeNotifications() {},
  async restaurantOrderUnsubscribeNotifications() {},
};

const returned = { returnedSessionId: "session" };
const restaurant = {
  restaurantMode: true,
  cashOnDeliveryLabel: "Al recibir",
  restaurantDeliveryQuote: { quoteId: "delivery" },
};
/**
 * An empty entry uses the shared answers and the default page. A function given under `cloud`
 * replaces the shared one entirely.
 */
const CASES: Record<string, { page?: Partial<ReturnType<typeof describePage>>; cloud?: object }> = {
  Tienda: {},
  Restaurante: { page: restaurant },
  "Sin recogida": { page: { pickupEnabled: false } },
  "Poco valor": {
    cloud: { quote: async () => ({ quote: describeQuote({ subtotal: 32_000 }), methods }) },
  },
  "Sin respuesta": { cloud: { shippingOptions: never } },
  "Sin transportadora": { cloud: { shippingOptions: () => refuse("", "catalog_shipping_options_empty") } },
  "Con un error": { cloud: { quote: () => refuse("Solo quedan 2 unidades de Lámpara de mesa.") } },
  "Pedido sin respuesta": { cloud: { start: loseAnswer } },
  "Pago aprobado": { page: returned },
  "Pago rechazado": {
    page: returned,
    cloud: { status: async () => ({ session: { id: "s", status: "declined", total: 92_000 } }) },
  },
  "Pago sin consultar": { page: returned, cloud: { status: loseAnswer } },
};

/** The payment in a store's catalog. */
export function CatalogCheckout() {
  const [opened, setOpened] = useState("");
  // While nothing is opened, "" matches no case and both values are undefined, which the spreads
  // below accept.
  const { page, cloud: answers } = CASES[opened] ?? {};
  const services = { client: { ...cloud, ...answers }, launch: async () => {} } as unknown as CheckoutServices;
  // Each case has its own catalog, since prices of carriers are stored on the device and would appear in other cases.
  const order = describePage({ catalogId: opened, ...page });
  // The key remounts the dialog when the case changes, so no state of the previous one remains.
  return (
    <Section title="Pago del catálogo">
      <div className="grid grid-cols-2 gap-2">
        {Object.keys(CASES).map((name) => (
          <QuorviSecondaryButton key={name} onClick={() => setOpened(name)}>
            {name}
          </QuorviSecondaryButton>
        ))}
      </div>
      {opened && (
        <CheckoutDialog key={opened} {...order} services={services} themeStyle={{}} onClose={() => setOpened("")} />
      )}
    </Section>
  );
}
