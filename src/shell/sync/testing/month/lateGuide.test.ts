/*
 * Checks what a guide does to the books when it is bought after the year of its sale was closed.
 * Two lamps are sold in December and paid by transfer, one with a typed guide cost of 12,000 and
 * one with a carrier's offer. The year is closed, and only then are the two guides ordered, one
 * after the other. Money is read after each step and after a second closing, which clears the
 * profit but leaves what is collected.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import { buildApplication, type StartApplication } from "../buildApplication";
import { Shop } from "../shop";
import { monthGoods, STOCK_VALUE } from "./goods";
import { Month } from "./month";
import { byTransfer, lamp, sent } from "./stories/wishes";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test("a guide costs as much where the year of its order was closed before, and the next year goes on with that", async () => {
  const shop = await Shop.open(startApplication, { onShelf: monthGoods, opensAt: new Date(2027, 11, 10) });
  onTestFinished(() => shop.close());
  const month = await Month.begin(shop, new SeededChoice(1), STOCK_VALUE);
  const [{ application }] = shop.devices;
  const payment = byTransfer("nequi");
  const typed = await application.sellAs([lamp], { ...sent("12000"), ...payment });
  const offered = await application.sellWithOffer([lamp], { ...sent(""), ...payment }, "Envia");
  await month.synchronise(shop.devices);
  expect(await application.closeYear()).toBe("Año cerrado y datos reseteados.");
  await shop.clock.jump(3_600_000);

  // Both devices synchronise before any figure is read, and the first money that the device shows
  // has to agree with the full reading on collected and profit.
  const readMoney = async () => {
    await month.synchronise(shop.devices);
    const { collected, profit, difference } = application.readMoney();
    expect(await application.readFirstMoney()).toMatchObject({ collected, profit });
    return { collected, profit, difference };
  };
  expect(await readMoney()).toEqual({ collected: 0, profit: 0, difference: 0 });
  // The closed year has deducted the 12,000, and all of what the carrier had offered.
  await application.sendByCarrier(typed.ordered?.id ?? "", "Envia", false);
  // The guide costs 15,670 and 12,000 of it were deducted before, so the new year's profit bears
  // only the other 3,670, while collected bears all of it.
  expect(await readMoney()).toEqual({ collected: -15_670, profit: 12_000 - 15_670, difference: 0 });
  await application.askForGuide(offered.ordered?.id ?? "");
  expect(await readMoney()).toEqual({ collected: -2 * 15_670, profit: 12_000 - 15_670, difference: 0 });

  await shop.clock.jump(3_600_000);
  expect(await application.closeYear()).toBe("Año cerrado y datos reseteados.");
  expect(await readMoney()).toEqual({ collected: -2 * 15_670, profit: 0, difference: 0 });
});
