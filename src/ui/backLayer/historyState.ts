/** What this application writes into the entries of the browser's history. Others write there too, hence the doubt. */
interface QuorviHistoryState {
  quorviBackLayer?: unknown;
  quorviBackLayerId?: unknown;
  quorviBackLayerDepth?: unknown;
  quorviBackLayerStackIds?: unknown;
  quorviBackLayerPath?: unknown;
  quorviInternalView?: unknown;
  quorviInternalTab?: unknown;
  quorviInternalOpen?: unknown;
  quorviInternalStack?: unknown;
  quorviExitGuard?: unknown;
}

export function readHistoryState(state: unknown): QuorviHistoryState {
  return typeof state === "object" && state !== null ? state : {};
}
