import { onTestFailed, onTestFinished } from "vitest";
import { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import type { StartApplication } from "../buildApplication";
import { Lab } from "./lab";

/** Opens a shop for one random sequence. If the test fails, the console shows the seed and the diary. */
export async function openForSeed(
  startApplication: StartApplication,
  seed: number,
  inventory?: readonly InventoryProduct[],
) {
  const lab = await Lab.open(startApplication, inventory);
  const diary: string[] = [];
  onTestFinished(() => lab.close());
  onTestFailed(() => console.info(`SEEDS=${seed}\n${diary.join("\n")}`));
  return { lab, diary, choose: new SeededChoice(seed) };
}
