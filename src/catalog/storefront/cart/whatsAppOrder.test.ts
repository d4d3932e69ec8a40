/*
 * Checks the text that the store reads in the chat, and with it the rules for discounts, for what
 * a delivery still lacks and for what a buyer reads after a failure. One helper takes a purchase
 * through products, wishes, lines and price to the finished message, so a wrong amount may stem
 * from any of these steps. No order is sent.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../../../core/rules/money";
import { DOLLARS } from "../../../core/rules/testing/currencies";
import { normalizePromotionCampaigns } from "../../../pos/promotions/promotionCampaigns";
import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import { normalizeRestaurantDeliveryPricing } from "../../../restaurant/settings/deliveryPricing";
import { readOrderingHours } from "../../../restaurant/settings/orderingHours";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { createProducts } from "../testing/products";
import { addToCart, type CartWish, readBuyerCart } from "./buyerCart";
import { priceCart } from "./cartPrice";
import { describeMissingDelivery } from "./deliveryReadiness";
import { describeOrderFailure, writeOrderMessage } from "./whatsAppOrder";

const catalog = toStorefrontCatalog({ catalogId: "la-esquina-u_s" });
/**
 * A fixed moment for pricing, so that campaigns with an end date give the same result whenever the
 * tests run.
 */
const now = Date.parse("2026-03-05T15:00:00Z");

/**
 * What a test may vary. By default it is two shirts at 10.000 for a restaurant, without a
 * discount, a delivery or an address, which comes to 20.000.
 */
interface Purchase {
  units?: number;
  products?: number;
  campaigns?: object[];
  promotionCode?: string;
  delivery?: DeliveryQuoteSelection;
  isFetched?: boolean;
  isRestaurant?: boolean;
  address?: string;
}

function order({ units = 2, products: count = 1, ...purchase }: Purchase) {
  const {
    campaigns = [],
    promotionCode = "",
    delivery,
    isFetched = false,
    isRestaurant = true,
    address = "",
  } = purchase;
  // The addons have no price of their own, so a shirt with both still costs 10.000.
  const choices = {
    variants: [{ id: "m", name: "M", stock: 9 }],
    addons: [{ name: "Estampado" }, { name: "Bordado" }],
  };
  // The products share a name but not an id, so each becomes a line of its own in the cart.
  const products = createProducts(
    ...Array.from({ length: count }, (_, place) => ({
      id: `camisa-${place}`,
      name: "Camisa",
      price: 10_000,
      stock: 9,
      ...(choices as object),
    })),
  );
  const selection = { variantId: "m", addonIds: ["Estampado", "Bordado"] };
  // Each addition starts from the wishes that the one before it returned, or only the last product
  // would be left.
  const wishes = products.reduce<readonly CartWish[]>(
    (before, product) => addToCart(before, products, { product, selection, quantity: units }).wishes,
    [],
  );
  const { lines } = readBuyerCart(wishes, products);
  const price = priceCart({
    lines,
    promotionCode,
    now,
    delivery: delivery ?? null,
    campaigns: normalizePromotionCampaigns(campaigns),
  });
  const text = writeOrderMessage(
    {
      catalog,
      lines,
      price,
      delivery: delivery ?? null,
      isFetched,
      isRestaurant,
      catalogMode: "retail",
      source: "basic_catalog_public",
      buyer: { id: "ana", address, neighborhood: "Centro" },
    },
    "CAT-260305-7K2M",
  );
  // Amounts are formatted with a no-break space after the currency sign. An ordinary one takes its
  // place, so that the expected texts can be typed plainly.
  return { price, text: text.replaceAll("\u00a0", " ") };
}

const delivery: DeliveryQuoteSelection = {
  customerLocation: null,
  address: "Calle 9 # 4-20",
  addressReference: "Portería",
  scheduledFor: "",
  ready: true,
  quote: { quoteId: "q1", coverageStatus: "covered", authoritative: true, deliveryFee: 5_000, freeDelivery: false },
};

test("the store reads what was ordered, where it goes and what it comes to", () => {
  // The goods come to 2 x 10.000 = 20.000. The campaign takes off 10%, which is 2.000, and the
  // delivery adds 5.000, so the total is 23.000. The discount isn't taken from the delivery fee.
  const campaigns = [{ id: "barrio", name: "Barrio", percentage: 10, requiresCode: true, code: "BARRIO" }];
  expect(order({ campaigns, promotionCode: "BARRIO", delivery }).text).toBe(
    [
      "Pedido CAT-260305-7K2M",
      "Estos son los productos que me interesan, como puedo proceder con el pago:",
      "2 x Camisa (M | Estampado, Bordado)\n$ 20.000",
      "Descuento Barrio (BARRIO): -$ 2.000",
      "Entregar en: Calle 9 # 4-20, Portería\nHora: lo antes posible",
      "Domicilio: $ 5.000",
      "Total del pedido: $ 23.000",
    ].join("\n\n"),
  );
});

test("the store reads that the guest comes for the order", () => {
  expect(order({ isFetched: true }).text).toMatch(/\n\nRecoger en el restaurante\n\nTotal del pedido: \$ 20\.000$/);
});

// None of these purchases has a priced delivery. The address is then named only if a restaurant
// brings the order, so fetching it, another kind of store or an empty address each leave it out.
test.each([
  { told: "\n\nEntregar en: Calle 9 # 4-20, Centro\nDomicilio: por acordar" },
  { isFetched: true, told: "\n\nRecoger en el restaurante" },
  // Another kind of store finds the address in its inbox, and sends parcels.
  { isRestaurant: false, told: "" },
  { address: "", told: "" },
])("a restaurant without prices for deliveries reads where it has to bring the order: %j", ({ told, ...purchase }) => {
  const { text } = order({ address: "Calle 9 # 4-20", ...purchase });
  // The amount occurs twice, after the only line and in the total. The piece between the two is
  // therefore exactly what the message says about the delivery.
  expect(text.split("$ 20.000")[1]).toBe(`${told}\n\nTotal del pedido: `);
});

// The cart comes to 23.39 in each case. The second total differs only by the rounding of a sum and
// is formatted alike, so it must not be announced as a new price. 24 must be.
test.each([
  [23.39, "US$ 23.39"],
  [23.390000000000004, "US$ 23.39"],
  [24, "US$ 24.00 (la tienda actualizó sus precios)"],
])("a total in dollars that the store adds up to %d reads %s", (placed, told) => {
  const dollars = { ...DOLLARS, currencySymbol: "US$" };
  const { price } = order({});
  const buyer = { id: "ana", address: "", neighborhood: "" };
  const sent = { catalog, lines: [], delivery: null, isFetched: false, isRestaurant: false, buyer };
  const placement = { catalogMode: "retail", source: "basic_catalog_public" } as const;
  const read = { ...sent, ...placement, price: { ...price, total: 23.39 } };
  // The message has to be written inside the callback, because that is where amounts are formatted
  // in dollars.
  const text = inCurrency(dollars, () => writeOrderMessage(read, "CAT-260305-7K2M", placed));
  expect(text.replaceAll("\u00a0", " ").split("\n").at(-1)).toBe(`Total del pedido: ${told}`);
});

test("a very long order names the first lines, how many more there are, and always the total", () => {
  // One piece of each of 200 products at 10.000 makes 2.000.000, a total that also counts the
  // lines that aren't named.
  const { text } = order({ products: 200, units: 1 });
  const named = text.match(/1 x Camisa/g)?.length ?? 0;
  expect(named).toBeGreaterThan(30);
  // The number named depends on the length of the encoded text, so the rest is worked out from it:
  // with 40 lines named, the message would have to mention 160 more.
  expect(text).toMatch(new RegExp(`y ${200 - named} productos más\n\nTotal del pedido: \\$ 2\\.000\\.000$`));
});

/**
 * The ids are chosen so that the campaign listed second has the smaller one. In a tie the id must
 * decide, not the place in the list.
 */
const automatic = { id: "b-dia", name: "Día", percentage: 10 };
const byCode = { id: "a-codigo", name: "Código", percentage: 10, requiresCode: true, code: "YA" };

// On 20.000, 10% takes off 2.000 and 5% only 1.000. The campaign that ended on 1 March is over at
// the fixed moment of 5 March, so nothing is taken off.
test.each([
  { name: "the larger discount", campaigns: [automatic, { ...byCode, percentage: 5 }], id: "b-dia", total: 18_000 },
  { name: "of two equal ones the smaller id", campaigns: [automatic, byCode], id: "a-codigo", total: 18_000 },
  { name: "none that is over", campaigns: [{ ...automatic, endsAt: "2026-03-01" }], id: undefined, total: 20_000 },
])("a cart has $name", ({ campaigns, id, total }) => {
  const { price } = order({ campaigns, promotionCode: "YA" });
  expect([price.promotion?.id, price.total]).toEqual([id, total]);
});

// Without prices by distance nothing is missing, even with no delivery chosen. With them, the
// guest is asked for one thing at a time: a place, then a full address, then the confirmed route.
// If the quotes can't be relied on, even a ready delivery isn't enough.
test.each([
  [false, true, null, /^$/],
  [true, false, delivery, /^La estimación GPS/],
  [true, true, null, /^Ubica tu dirección/],
  [true, true, { ...delivery, ready: false, address: "Cll" }, /^Escribe tu dirección/],
  [true, true, { ...delivery, ready: false }, /^Confirma la ruta/],
  [true, true, delivery, /^$/],
])("with prices by distance (%s) that hold (%s) a guest has %j, and reads %s", (enabled, isReady, selection, told) => {
  const deliveryPricing = normalizeRestaurantDeliveryPricing({ enabled });
  const settings = { deliveryPricing, authoritativeDeliveryQuotesReady: isReady };
  const menu = { settings, orderingHours: readOrderingHours({}) };
  const order = { lines: [], delivery: selection, now: 0 };
  expect(describeMissingDelivery(menu, { ...order, isFetched: false })).toMatch(told);
  // Whoever fetches the order needs no delivery, so the same settings ask for nothing.
  expect(describeMissingDelivery(menu, { ...order, isFetched: true })).toBe("");
  if (!enabled) return;
  // While the map is awaited, this text comes before any of the others, whatever the guest has
  // entered.
  const asked = describeMissingDelivery({ ...menu, awaitsMap: true }, { ...order, isFetched: false });
  expect(asked).toBe("Consultando al restaurante…");
});

test.each([true, false])("a closed restaurant keeps the order back, also one that is fetched: %s", (isFetched) => {
  const orderingHours = readOrderingHours({ weeklyHours: { monday: { open: "11:30" } } });
  const settings = { deliveryPricing: normalizeRestaurantDeliveryPricing({}), authoritativeDeliveryQuotesReady: true };
  const read = (time: string) => {
    // 2 March 2026 is a Monday, the day whose opening time is set. The offset makes these hours
    // local to the restaurant, so 03:00 is before 11:30 and 12:00 after it.
    const now = Date.parse(`2026-03-02T${time}-05:00`);
    return describeMissingDelivery({ settings, orderingHours }, { lines: [], delivery: null, isFetched, now });
  };
  expect(read("03:00")).toMatch(/^El restaurante está cerrado. Abre hoy a las 11:30/);
  expect(read("12:00")).toBe("");
});

// A lost connection gets the general advice although the error has a message, while a refusal by
// the store is shown in its own words. An ended campaign is recognized by the code in its details,
// even without a message.
test.each([
  [{ code: "functions/unavailable", message: "No fue posible" }, /Revisa tu conexion/],
  [{ code: "functions/failed-precondition", message: "Ya no hay Pan." }, "Ya no hay Pan."],
  [{ code: "functions/aborted", details: { code: "catalog_promotion_unavailable" } }, "Campaña no disponible."],
])("a buyer whose order fails with %j reads why", (error, told) => {
  expect(describeOrderFailure(error)).toMatch(told);
});
