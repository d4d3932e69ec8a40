import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { createProducts } from "../testing/products";
import { useBuyerCart } from "./useBuyerCart";

const show = prepareTestPage();

const products = createProducts({
  name: "Bandeja",
  price: 20_000,
  stock: 5,
  restaurantMenu: { channelPrices: { delivery: 24_000, pickup: 18_000 } },
} as object);
const delivery = { address: "Calle 9 # 4-20", ready: true } as never;

let cart = {} as ReturnType<typeof useBuyerCart>;
function Menu({ offersFetching }: { offersFetching: boolean }) {
  const ordering = { isOrderingEnabled: true, serviceChannel: "delivery", offersFetching } as const;
  cart = useBuyerCart({ cartId: "fogon", products, ordering, isRestaurant: true, tell: vi.fn(), openProduct: vi.fn() });
  return null;
}
const read = () => ({ price: cart.lines[0]?.price, isFetched: cart.isFetched, delivery: cart.delivery });

test("a guest who comes for the food pays the price for that, as long as the restaurant offers it", () => {
  show(<Menu offersFetching />);
  act(() => cart.add(products[0] as never));
  act(() => cart.changeDelivery(delivery));
  const brought = { price: 24_000, isFetched: false, delivery };
  expect(read()).toEqual(brought);
  act(() => cart.chooseFetching(true));
  expect(read()).toEqual({ price: 18_000, isFetched: true, delivery: null });
  show(<Menu offersFetching={false} />);
  expect(read()).toEqual(brought);
});
