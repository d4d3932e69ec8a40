/** What a store adds up to. The till sells without the code that adds: it is loaded by whoever asks for sums. */
const loadUpkeep = () => import("./summaryUpkeep");

type Upkeep = Awaited<ReturnType<typeof loadUpkeep>>;

/** False when it failed: the summaries then stay as they were. */
export const refreshLocalSummaries = (options?: Parameters<Upkeep["refreshLocalSummaries"]>[0]): Promise<boolean> =>
  tryUpkeep((upkeep) => upkeep.refreshLocalSummaries(options));

/** The same, from where they are. */
export const catchUpLocalSummaries = (storeId: string, source: string): Promise<boolean> =>
  tryUpkeep((upkeep) => upkeep.catchUpLocalSummaries(storeId, source));

async function tryUpkeep(run: (upkeep: Upkeep) => Promise<boolean>): Promise<boolean> {
  try {
    return await run(await loadUpkeep());
  } catch (error) {
    console.warn("The summaries could not be added up:", error);
    return false;
  }
}

/** Reads what the finances show before a store's records are loaded. */
export async function reloadLocalSummaries(storeId?: string): Promise<void> {
  const { reloadLocalSummaries } = await loadUpkeep();
  return reloadLocalSummaries(storeId);
}
