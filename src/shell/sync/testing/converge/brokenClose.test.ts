import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "../buildApplication";
import { monthGoods } from "../month/goods";
import { coffee } from "../month/stories/wishes";
import { Lab, LIMIT_MS } from "./lab";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

test(
  "while the year's close is interrupted, another device voids a sale of the open turn, and its drawer is right",
  async () => {
    const lab = await Lab.open(startApplication, monthGoods);
    onTestFinished(() => lab.close());
    const { b } = lab;
    const [till, other] = [lab.a.application, b.application];
    const sell = async () => (await till.sellAs([coffee], {})).sold?.id ?? "";
    await till.changeTurn("alma", "50000");
    const changed = await sell();
    for (const cash of ["62000", "50000"]) await till.changeTurn("alma", cash);
    const [voided, kept] = [await sell(), await sell()];
    await lab.meet();
    expect(await till.editSale(changed, [coffee, coffee])).toBe("changed");
    await lab.meet();
    await lab.a.untilPowerFails(0, () => till.closeYear());
    await lab.restart(lab.a);
    await lab.readAll();
    for (const sale of [kept, changed])
      expect(await other.editSale(sale, [coffee, coffee, coffee])).toMatch(/año que se está cerrando/);
    expect(await other.voidSale(voided)).toBe("void");
    const readDrawers = async () => {
      await lab.meet();
      await lab.readAll();
      return lab.devices.map(({ application }) => application.readMoney().drawer);
    };
    expect(await readDrawers()).toEqual([74_000, 74_000]);
    expect(await lab.a.application.closeYear()).toBe("Año cerrado y datos reseteados.");
    expect(await readDrawers()).toEqual([74_000, 74_000]);
  },
  LIMIT_MS,
);
