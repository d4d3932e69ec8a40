import { listLocalDbRecords } from "../../../local-first/localDatabase";
import type { LocalPeriodSummary } from "../../../local-first/periodSummaries/periodSummary";
import { catchUpLocalSummaries, refreshLocalSummaries } from "../../loading/localSummaries";

/** What an idle page does by itself. */
export const countSummaries = (storeId: string) => catchUpLocalSummaries(storeId, "idle-page");

/** What the device has added up from one change to the next, and what it adds up to anew. */
export async function compareSummaries(storeId: string) {
  await countSummaries(storeId);
  const kept = await readTotals();
  await refreshLocalSummaries({ storeId });
  return { kept, anew: await readTotals() };
}

async function readTotals() {
  const summaries = await listLocalDbRecords<LocalPeriodSummary>("local_summaries", ({ data }) => Boolean(data));
  const totals = summaries.map(({ key, data }) => {
    // Only adding up anew looks at the shelf, and at what carriers owe.
    const { lastSaleAt, inventoryCapital, cashOnDeliveryWallet, ...amounts } = data;
    const present = Object.entries(amounts).filter(([, amount]) => amount && JSON.stringify(amount) !== "{}");
    return [key, Object.fromEntries(present)] as const;
  });
  return Object.fromEntries(totals.filter(([, data]) => Object.keys(data).length > 0));
}
