import { afterEach, expect, test, vi } from "vitest";
import { resolveCatalogModes } from "../../catalogModes";
import { resolveOrderingModes } from "../../orderingModes";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { createProducts } from "../testing/products";
import { addToCart, readBuyerCart } from "./buyerCart";
import { describeOrderWays } from "./orderWays";

afterEach(() => vi.unstubAllGlobals());

const publish = (settings: object, whatsapp = "3001234567") =>
  toStorefrontCatalog({ store: { name: "Luz", whatsapp } as never, settings: settings as never });

const live = { paymentsEnabled: false, methods: [], whatsappEnabled: false, pickupEnabled: true };

test.each([
  ["has a number", publish({}), null, true],
  ["shows its products and no more", publish({ allowPublicOrders: false }), null, false],
  ["has nobody who reads orders", publish({}, ""), null, false],
  ["is paid in its catalog", publish({ catalogPaymentsEnabled: true }, ""), null, true],
  ["has closed both ways since it published", publish({ catalogPaymentsEnabled: true }), live, false],
])("whether a store that %s takes orders", (_, catalog, settings, isOrderingEnabled) => {
  expect(resolveOrderingModes(catalog, settings, null).isOrderingEnabled).toBe(isOrderingEnabled);
});

interface Cart {
  units?: number;
  madeToOrder?: true;
  isWholesale?: boolean;
  settings?: object;
}

test.each<[Cart, canPayOnline: boolean, told: RegExp]>([
  [{}, true, /^$/],
  [{ madeToOrder: true }, false, /^Pedido por encargo .* no puede pagarse en línea, hazlo por WhatsApp$/],
  [
    { isWholesale: true, units: 11 },
    false,
    /^El pago en linea se habilita desde 12 unidades. Agrega 1 mas al carrito.$/,
  ],
  [{ isWholesale: true, units: 12 }, true, /^$/],
  [
    { isWholesale: true, units: 12, settings: { catalogWholesaleOnlinePaymentsEnabled: false } },
    false,
    /^Esta tienda recibe los pedidos mayoristas por WhatsApp.$/,
  ],
])("a cart with %j can be paid online: %s", ({ units = 1, madeToOrder, isWholesale = false, settings }, can, told) => {
  const wholesale = { catalogWholesaleEnabled: true, catalogWholesaleMinimumQuantity: 12 };
  const catalog = publish({ catalogPaymentsEnabled: true, ...wholesale, ...settings });
  const products = createProducts({ name: "Pan", stock: 50, madeToOrder });
  const [product] = products;
  if (!product) throw new Error("no bread");
  const { wishes } = addToCart([], products, { product, selection: { variantId: "", addonIds: [] }, quantity: units });
  const ways = describeOrderWays({
    catalog,
    isFetched: false,
    lines: readBuyerCart(wishes, products).lines,
    modes: resolveCatalogModes(catalog, isWholesale),
    ordering: resolveOrderingModes(catalog, null, null),
  });
  expect([ways.canPayOnline, ways.paymentHindrance.join(" ")]).toEqual([can, expect.stringMatching(told)]);
});

const wompi = { provider: "wompi", label: "Wompi", basisPoints: 0, fixedCop: 0 };

test.each([
  { methods: [wompi], isFetched: true, canPayOnline: true, told: "" },
  { methods: [wompi], isFetched: true, serviceChannel: "delivery" as const, canPayOnline: true, told: "" },
  { methods: [], isFetched: true, canPayOnline: false, told: "" },
  { methods: [wompi], isFetched: false, canPayOnline: true, told: "" },
  {
    methods: [],
    isFetched: false,
    canPayOnline: false,
    told: "El restaurante acuerda el domicilio contigo antes del pago.",
  },
  {
    methods: [wompi],
    isFetched: false,
    serviceChannel: "delivery" as const,
    canPayOnline: false,
    told: "El restaurante acuerda el domicilio contigo antes del pago.",
  },
])("a restaurant without prices for deliveries takes only what is paid beforehand: %j", (guest) => {
  const { methods, isFetched, serviceChannel = "counter" as const, canPayOnline, told } = guest;
  const catalog = publish({});
  const settings = { paymentsEnabled: true, methods, whatsappEnabled: true, pickupEnabled: true };
  const ordering = { ...resolveOrderingModes(catalog, settings, null), serviceChannel };
  const modes = { ...resolveCatalogModes(catalog, false), isRestaurant: true };
  const ways = describeOrderWays({ catalog, modes, ordering, lines: [], isFetched });
  expect([ways.canPayOnline, ways.paymentHindrance.join()]).toEqual([canPayOnline, told]);
});

test.each([
  { whatsappEnabled: true, pickupEnabled: true, serviceChannel: "delivery", offersFetching: true },
  { whatsappEnabled: true, pickupEnabled: false, serviceChannel: "delivery", offersFetching: false },
  // Nobody could agree on a price, so what is paid here is fetched.
  { whatsappEnabled: false, pickupEnabled: true, serviceChannel: "pickup", offersFetching: false },
])("guests of the delivery link can also fetch their order, without prices for deliveries: %j", (restaurant) => {
  const { whatsappEnabled, pickupEnabled, ...expected } = restaurant;
  vi.stubGlobal("location", { search: "?servicio=domicilio" });
  const settings = { paymentsEnabled: true, methods: [wompi], whatsappEnabled, pickupEnabled };
  const menu = { isDeliveryMenu: true, orderingEnabled: true, settings: { deliveryPricing: { enabled: false } } };
  expect(resolveOrderingModes(publish({}), settings, menu as never)).toMatchObject(expected);
});

test("whoever can fill a restaurant's cart can also order it, whatever the restaurant offers", () => {
  const either = [true, false];
  const offers = either.flatMap((whatsappEnabled) =>
    either.flatMap((pickupEnabled) =>
      either.flatMap((enabled) =>
        [[wompi], []].map((methods) => ({ whatsappEnabled, pickupEnabled, enabled, methods })),
      ),
    ),
  );
  const catalog = publish({});
  const modes = { ...resolveCatalogModes(catalog, false), isRestaurant: true };
  for (const search of ["", "?servicio=domicilio"]) {
    vi.stubGlobal("location", { search });
    for (const { enabled, ...settings } of offers) {
      const menu = { isDeliveryMenu: true, orderingEnabled: true, settings: { deliveryPricing: { enabled } } };
      const ordering = resolveOrderingModes(catalog, { paymentsEnabled: true, ...settings }, menu as never);
      const choices = ordering.offersFetching ? either : [false];
      const canOrder = choices.map(
        (isFetched) =>
          ordering.whatsappEnabled ||
          describeOrderWays({ catalog, modes, ordering, lines: [], isFetched }).canPayOnline,
      );
      const expected = choices.map(() => ordering.isOrderingEnabled);
      expect(canOrder, JSON.stringify({ search, enabled, ...settings })).toEqual(expected);
    }
  }
});
