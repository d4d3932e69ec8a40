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
const tell = vi.fn();
function Menu({
  cartId = "fogon",
  ...modes
}: {
  cartId?: string;
  offersFetching?: boolean;
  isOrderingEnabled?: boolean;
  offersCart?: boolean;
  isPending?: boolean;
}) {
  const usual = {
    isOrderingEnabled: true,
    offersCart: true,
    isPending: false,
    serviceChannel: "delivery",
    offersFetching: false,
  } as const;
  const ordering = { ...usual, ...modes };
  cart = useBuyerCart({ cartId, products, ordering, isRestaurant: true, tell, openProduct: vi.fn() });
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

test("a guest keeps what they chose until the restaurant has answered, and reads if it takes no orders", () => {
  show(<Menu cartId="early" isOrderingEnabled={false} isPending />);
  act(() => cart.add(products[0] as never));
  expect(cart.lines).toMatchObject([{ name: "Bandeja", quantity: 1 }]);
  tell.mockClear();
  show(<Menu cartId="early" isOrderingEnabled={false} offersCart={false} />);
  expect(cart.lines).toEqual([]);
  expect(tell.mock.calls).toEqual([
    [{ msg: "Este menú no recibe pedidos en este momento.", type: "warning" }, expect.any(Number)],
  ]);
});
