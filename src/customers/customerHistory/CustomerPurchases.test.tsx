/*
 * Renders the purchases of one customer and reads the text of the resulting card, to check that
 * amounts and discount appear as they do on a bill.
 */
import { expect, test } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { createCustomerReader } from "../screen/customerReader";
import { getCustomerWords } from "../screen/customerWords";
import { CustomerPurchases } from "./CustomerPurchases";

const show = prepareTestPage();

test("a guest's bill adds up, also with what it cost to bring the dishes", async () => {
  const customer = { id: "eva", name: "Eva", phone: "300", document: "0" };
  const paid = { items: [{ name: "Ajiaco", price: 30_000, quantity: 1 }], discountAmount: 4_000, tipAmount: 2_000 };
  const shipping = { enabled: true, amount: 6_000 };
  // The parts add up to the stored total: 30,000 − 4,000 + 6,000 + 2,000 = 34,000.
  const sale = {
    id: "v1",
    customerId: "eva",
    restaurantMode: true,
    date: "2026-03-05",
    total: 34_000,
    shipping,
    ...paid,
  };
  show(
    <CustomerPurchases
      restaurantMode
      customer={customer}
      history={{ orders: [], sales: [sale], layaways: [] }}
      historyOnDevice="whole"
      reader={createCustomerReader()}
      words={getCustomerWords(true)}
    />,
  );
  // Accepts a minus before or after the currency sign, then keeps only digits and minus, so "$
  // 30.000" becomes 30000. Without an article it gives an empty list, which lets the poll below
  // wait for the card, since the first render has none.
  const readAmounts = () =>
    (document.querySelector("article")?.textContent?.match(/-?\$\s?-?[\d.]+/g) ?? []).map((text) =>
      Number(text.replace(/[^\d-]/g, "")),
    );
  await expect.poll(readAmounts).toEqual([30_000, -4_000, 6_000, 2_000, 34_000]);
});

test("a discount that was worked out from the agreed total reads as on the receipt", async () => {
  const sale = { id: "v1", customerId: "eva", date: "2026-03-05", total: 262_500, discountPercent: 12.06030151 };
  show(
    <CustomerPurchases
      restaurantMode={false}
      customer={{ id: "eva", name: "Eva" }}
      history={{ orders: [], sales: [sale], layaways: [] }}
      historyOnDevice="whole"
      reader={createCustomerReader()}
      words={getCustomerWords(false)}
    />,
  );
  await expect
    .poll(() => document.querySelector("article")?.textContent)
    .toContain("Total (Desc 12,06%)$\u00a0262.500");
});
