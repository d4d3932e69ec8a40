import { expect, test, vi } from "vitest";
import { createCartReview } from "./cartReview";

const bread = { productId: "pan", variantId: "", unitsLeft: 1 };

test.each([
  ["the store has less", { code: "catalog_stock_unavailable", ...bread }, true, [bread], []],
  ["a size or an extra is gone", { code: "catalog_cart_changed" }, true, [], []],
  ["a discount is over", { code: "catalog_promotion_unavailable" }, true, [], ["mayo"]],
  ["only their telephone is missing", { code: "catalog_buyer_unknown" }, false, [], []],
  ["there was no answer", undefined, false, [], []],
])("buyers look at their cart again where %s: %#", (_, details, isReviewed, lacks, endedCampaigns) => {
  const [learnLack, reload, endCampaign, returnToCart, tell] = [vi.fn(), vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const review = createCartReview({
    learnLack,
    reload,
    tell,
    cart: { endCampaign } as never,
    steps: { returnToCart } as never,
    price: { promotion: { id: "mayo" } } as never,
  });
  expect(review(Object.assign(new Error("No"), { code: "functions/failed-precondition", details }))).toBe(isReviewed);
  expect(learnLack.mock.calls.flat()).toEqual(lacks);
  expect(endCampaign.mock.calls.flat()).toEqual(endedCampaigns);
  expect(returnToCart).toHaveBeenCalledTimes(isReviewed ? 1 : 0);
  expect(reload).toHaveBeenCalledTimes(details?.code === "catalog_cart_changed" ? 1 : 0);
});

test("a restaurant's guest asks again for the price of a delivery that it no longer stands by", () => {
  const [changeDelivery, returnToCart] = [vi.fn(), vi.fn()];
  const delivery = { address: "Calle 60 # 13-20", ready: true, quote: { quoteId: "q1" } };
  const review = createCartReview({
    learnLack: vi.fn(),
    reload: vi.fn(),
    tell: vi.fn(),
    price: {} as never,
    cart: { delivery, changeDelivery } as never,
    steps: { returnToCart } as never,
  });
  expect(review({ details: { code: "catalog_delivery_unavailable" } })).toBe(true);
  expect(changeDelivery).toHaveBeenCalledWith({ address: delivery.address, ready: false, quote: null });
  expect(returnToCart).toHaveBeenCalledOnce();
});
