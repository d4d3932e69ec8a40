/*
 * A phone receives goods while a till of the same owner sells them, and the till's offer shows
 * which batch is being sold. The numbers build on each other: the stock starts at 8, and the
 * undone delivery has to be gone before the second one.
 */
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { readOffer, sell } from "./counterPage";
import { findProduct, openInventory, receive } from "./inventoryPage";
import { createOwner } from "./signIn";

test("goods received on a phone at a new cost are sold after the old ones, and at their own price", async ({
  openTill,
}) => {
  const owner = await createOwner("received-goods@quorvi.test");
  const phone = await openInventory(await openTill(owner, PHONE));
  const till = await openTill(owner);
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 8/);

  await receive(phone, "Huevos AA x 30", { units: "5", cost: "18000", price: "21900" });
  // 8 + 5 = 13, still at the old price because old units are left.
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 13/);
  await phone.getByRole("button", { name: "DESHACER" }).click();
  await phone.getByText("Stock restaurado").waitFor();
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 8/);

  await phone.context().setOffline(true);
  await receive(phone, "Huevos AA x 30", { units: "3", cost: "18000", price: "21900" });
  await sell(till, "Huevos AA x 30", 7);
  await phone.context().setOffline(false);
  // 8 + 3 - 7 = 4. One of the 8 old units remains, so the old price still holds.
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/19\.900.*Stock: 4/);
  await sell(till, "Huevos AA x 30", 1);
  // That sale took the last old unit. The 3 received ones are left, at 21,900.
  await expect.poll(() => readOffer(till, "Huevos AA x 30"), ONE_STEP).toMatch(/21\.900.*Stock: 3/);
  const received = await findProduct(phone, "Huevos AA x 30");
  await expect.poll(() => received.textContent(), ONE_STEP).toMatch(/Stock 3.*21\.900/);
});
