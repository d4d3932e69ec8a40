/*
 * Renders the hook in a component that draws nothing and leaves its result in a shared variable,
 * so each check reads what the latest render returned. The renders build on one another, so their
 * order matters.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { StorefrontProduct } from "../storefrontProps";
import { createProducts } from "../testing/products";
import { useGoodsLack } from "./useGoodsLack";

const show = prepareTestPage();

let menu = {} as ReturnType<typeof useGoodsLack>;
function Menu({ published }: { published: readonly StorefrontProduct[] }) {
  // The time of publishing stays the same in each render, so a newer catalog isn't what ends the
  // lack here.
  menu = useGoodsLack(published, "2026-03-05T12:00:00.000Z");
  return null;
}
const readSoldOut = () => menu.products.map(({ restaurantSoldOut }) => restaurantSoldOut === true);

test("a guest whose order was refused for a sold-out dish can order it again once the kitchen has more", () => {
  const served = createProducts({ name: "Sopa", stock: 5 }, { name: "Arroz", stock: 5 });
  const [soup, rice] = served as [StorefrontProduct, StorefrontProduct];
  show(<Menu published={served} />);
  act(() => menu.learnLack({ productId: soup.id, variantId: "", unitsLeft: 0 }));
  expect(readSoldOut()).toEqual([true, false]);
  // The menu hears of something else first.
  show(<Menu published={[soup, { ...rice, price: 9_000 }]} />);
  expect(readSoldOut()).toEqual([true, false]);
  // Now the menu itself says that the soup is sold out, so the hook forgets what it had learned.
  // Without this step the last render would still hide the soup.
  show(<Menu published={[{ ...soup, restaurantSoldOut: true }, rice]} />);
  expect(readSoldOut()).toEqual([true, false]);
  show(<Menu published={served} />);
  expect(readSoldOut()).toEqual([false, false]);
});
