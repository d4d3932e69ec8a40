/*
 * Checks what buyers see in the product rows: the texts for prices and offers, a price that
 * changes with the hour, the duration of a moving name and the row that scrolls by itself.
 * Products pass through the catalog's own conversion, are drawn on a test page and are then read
 * back as plain text. The tests share fake timers, simulated widths and the current currency,
 * which the hooks below prepare or reset around each test.
 */
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { switchCurrency } from "../../../core/rules/money";
import { EUROS } from "../../../core/rules/testing/currencies";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { BuyBar } from "../products/detail/BuyBar";
import { readProductChoice } from "../products/detail/productChoice";
import { PublicProductCard } from "../products/ProductCard";
import type { ProductOffer, StorefrontProduct } from "../storefrontProps";
import { getMarqueeDuration } from "./MarqueeText";
import { PublicBestSellersRail } from "./PublicBestSellersRail";
import { PublicPromotionProductsRail } from "./PublicPromotionProductsRail";

// Vitest moves this call above the imports, so the components already receive the replaced
// function when they load.
vi.mock("../../../ui/gestures/animationSupport", () => ({ canAnimate: () => true }));

const show = prepareTestPage();
// The currency is set outside the components and would otherwise leak into later tests, such as
// the one that expects prices with "$".
afterEach(() => switchCurrency(undefined));

/**
 * The given fields come after the defaults and replace them. The offer is attached after the
 * conversion and may be partial, so each case names just the fields that matter to it.
 */
function makeProduct(fields: object, offer?: Partial<ProductOffer>): StorefrontProduct {
  const [item] = toStorefrontCatalog({ products: [{ id: "1", name: "Pan", price: 10, stock: 1, ...fields } as never] })
    .items as [StorefrontProduct];
  return { ...item, promotionPresentation: offer ? (offer as ProductOffer) : null };
}

// The expected texts have no spaces between elements, because textContent joins them directly. An
// offer of 12 on a product that costs 10 still shows 10 as the present price. A percentage is
// applied to what the dish costs in this channel: 25% off 8 gives 6, and the earlier price is 8,
// not 10.
test.each([
  {
    what: "an offer",
    offer: { price: 8.5, regularPrice: 10, savings: 1.5, badge: "Oferta" },
    text: "OfertaPanAntes € 10,00€ 8,50",
  },
  {
    what: "an offer for buyers with a code",
    offer: { price: 8.5, regularPrice: 10, savings: 1.5, badge: "Oferta", requiresCode: true },
    text: "OfertaPanAntes € 10,00Con código € 8,50",
  },
  {
    what: "an offer above its price",
    offer: { price: 12, regularPrice: 13, savings: 1, badge: "Oferta" },
    text: "OfertaPanAntes € 13,00€ 10,00",
  },
  {
    what: "an offer on what a dish costs here",
    fields: { restaurantMenu: { channelPrices: { counter: 8 } } },
    offer: { price: 7.5, regularPrice: 10, savings: 2.5, percentage: 25, badge: "Oferta" },
    text: "OfertaPanAntes € 8,00€ 6,00",
  },
  { what: "a dearer size", fields: { variants: [{ id: "l", name: "L", price: 12 }] }, text: "PanDesde € 10,00" },
  { what: "no units left", fields: { stock: 0 }, text: "AgotadoPan€ 10,00" },
])("a card of a product with $what", async ({ fields = {}, offer, text }) => {
  switchCurrency(EUROS);
  const items = [makeProduct(fields, offer)];
  show(<PublicBestSellersRail items={items} onOpenProduct={vi.fn()} />);
  // The card first looks for its photo on the device, which takes a moment.
  await act(async () => {});
  // Prices are formatted with no-break spaces, which are replaced so that the expected texts can
  // be written with ordinary ones.
  expect(find("[data-public-catalog-best-sellers-card]").textContent?.replaceAll("\u00a0", " ")).toBe(text);
});

test.each([
  { who: "everybody", requiresCode: false, text: "Antes € 10,00Ahora€ 8,50" },
  { who: "buyers with a code", requiresCode: true, text: "Antes € 10,00Con código€ 8,50" },
])("an offer for $who says so on its card and where it is opened", async ({ requiresCode, text }) => {
  switchCurrency(EUROS);
  const terms = { price: 8.5, regularPrice: 10, savings: 1.5, percentage: 15, badge: "Oferta", requiresCode };
  const item = makeProduct({}, terms);
  // Empty values mean that no size and no extras are chosen, so the bar shows the price of the
  // product itself.
  const selection = { variantId: "", addonIds: [] };
  show(
    <>
      <PublicProductCard item={item} watermarkSettings={normalizeCatalogWatermark({})} onOpen={vi.fn()} />
      <BuyBar choice={readProductChoice(item, selection)} selection={selection} />
    </>,
  );
  await act(async () => {});
  const prices = [...document.querySelectorAll("[data-public-discount-price]")];
  // Comparing the whole list also fails if the card or the bar shows no discount price at all.
  expect(prices.map(({ textContent }) => textContent?.replaceAll("\u00a0", " "))).toEqual([text, text]);
});

test("a dish costs less on an open page as soon as its hour begins, and no longer than that", async () => {
  const hour = { id: "h", label: "Happy hour", price: 6, start: "17:00", end: "18:00" };
  const beer = makeProduct({ restaurantMenu: { schedulePrices: [hour] } });
  // Setting the clock doesn't fire any timers, so six seconds are then let pass for the open card
  // to notice the new time. The reading for 17:00:00 is therefore taken at 17:00:06. The written
  // offset keeps the moment the same on machines in other time zones.
  const readCardAt = (time: string) => {
    vi.setSystemTime(`2026-03-06T${time}-05:00`);
    act(() => vi.advanceTimersByTime(6_000));
    return find("[data-public-catalog-best-sellers-card]").textContent?.replaceAll("\u00a0", " ");
  };
  // The page is opened before the hour begins, so the lower price can only come from an update of
  // the open card.
  vi.setSystemTime("2026-03-06T16:00:00-05:00");
  show(<PublicBestSellersRail items={[beer]} onOpenProduct={vi.fn()} />);
  await act(async () => {});
  expect(["16:50:00", "17:00:00", "18:00:00"].map(readCardAt)).toEqual([
    "Pan$ 10",
    "Happy hourPanAntes $ 10$ 6",
    "Pan$ 10",
  ]);
});

test("beside the only product there is nothing to go on to", () => {
  const product = makeProduct({});
  show(<PublicBestSellersRail items={[product]} currentProduct={product} onOpenProduct={vi.fn()} />);
  expect(document.querySelector("section")).toBeNull();
});

// The formula gives 4,200 + 18 × 10 = 4,380, which is raised to 4,800. For 100 pixels it gives
// 6,000, within the limits, and for 900 it gives 20,400, which is cut to 7,000.
test.each([
  { overflow: 10, duration: 4_800 },
  { overflow: 100, duration: 6_000 },
  { overflow: 900, duration: 7_000 },
])("a name that is $overflow pixels too wide goes there and back in $duration ms", ({ overflow, duration }) => {
  expect(getMarqueeDuration(overflow)).toBe(duration);
});

const offers = (count: number) => Array.from({ length: count }, (_, place) => ({ id: String(place) }));
const scrolledBy = () => find("[data-public-promotion-products-rail] ul").scrollLeft;

// This hook also runs before the tests above it. The two widths leave the row 300 pixels to
// scroll.
beforeEach(() => {
  // The test environment has no layout, so a row twice as wide as its place is simulated.
  vi.spyOn(Element.prototype, "scrollWidth", "get").mockReturnValue(600);
  vi.spyOn(Element.prototype, "clientWidth", "get").mockReturnValue(300);
  vi.useFakeTimers();
});

// The first check covers the pause before the row starts, 1.3 seconds after it is drawn. The
// second asks only for a minimum distance after 2.4 seconds, so it doesn't fix the exact speed.
test("the offers move on by themselves, until somebody touches the page anywhere", () => {
  show(<PublicPromotionProductsRail items={offers(3)} renderItem={({ id }) => id} />);
  act(() => vi.advanceTimersByTime(1_300));
  expect(scrolledBy()).toBe(0);
  act(() => vi.advanceTimersByTime(1_100));
  expect(scrolledBy()).toBeGreaterThan(15);

  // The touch happens on the body, outside the row, and bubbles up from there. A listener on the
  // row alone wouldn't notice it.
  act(() => document.body.dispatchEvent(new Event("touchstart", { bubbles: true })));
  const place = scrolledBy();
  act(() => vi.advanceTimersByTime(5_000));
  expect(scrolledBy()).toBe(place);
});

// The simulated widths still leave room to scroll, so it is the number of offers that keeps this
// row in place.
test("a single offer stays where it is", () => {
  show(<PublicPromotionProductsRail items={offers(1)} renderItem={({ id }) => id} />);
  act(() => vi.advanceTimersByTime(5_000));
  expect(scrolledBy()).toBe(0);
});
