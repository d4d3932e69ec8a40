/** A store's summaries. The till sells without this code, which is loaded when somebody asks for figures. */
const loadUpkeep = () => import("./summaryUpkeep");

type Upkeep = Awaited<ReturnType<typeof loadUpkeep>>;

/** Adds everything up. Returns false if that failed and the summaries stayed as they were. */
export const refreshLocalSummaries = (options?: Parameters<Upkeep["refreshLocalSummaries"]>[0]): Promise<boolean> =>
  tryUpkeep((upkeep) => upkeep.refreshLocalSummaries(options));

/** Adds only what has changed. */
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
