/**
 * What this application writes into the browser's history entries. Others write there too, so every field may be
 * missing.
 */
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
