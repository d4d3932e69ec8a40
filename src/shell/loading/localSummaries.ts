/** What a store adds up to. The till sells without the code that adds: it is loaded by whoever asks for sums. */
const loadUpkeep = () => import("./summaryUpkeep");

type Upkeep = Awaited<ReturnType<typeof loadUpkeep>>;

/** False when it failed: the summaries then stay as they were. */
export async function refreshLocalSummaries(
  options?: Parameters<Upkeep["refreshLocalSummaries"]>[0],
): Promise<boolean> {
  try {
    return await (await loadUpkeep()).refreshLocalSummaries(options);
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
