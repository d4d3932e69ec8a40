/** When the next automatic pass over the waiting operations begins. */
export interface WaitingOperation {
  clientMutationId?: string;
  status?: string;
  retryCount?: number;
  updatedAtLocal?: string;
}

const pendingOutboxStatuses: readonly unknown[] = ["pending", "failed", "syncing"];
const autoSyncRetryDelaysMs = [1_800, 5_000, 15_000] as const;

const isWaiting = ({ status }: WaitingOperation) => pendingOutboxStatuses.includes(status);

/** Which operations wait, whatever became of them so far. Empty when there is nothing to send. */
export function getPendingSetKey(operations: WaitingOperation[]): string {
  return operations
    .filter(isWaiting)
    .flatMap(({ clientMutationId }) => clientMutationId || [])
    .sort()
    .join("|");
}

/** Changes with every attempt: a pass that achieved nothing isn't started again for the same state. */
export function getPendingSetSignature(operations: WaitingOperation[]): string {
  return operations
    .filter(isWaiting)
    .map(({ clientMutationId = "", status = "", retryCount = 0, updatedAtLocal = "" }) =>
      [clientMutationId, status, Number(retryCount) || 0, updatedAtLocal].join(":"),
    )
    .sort()
    .join("|");
}

export function getAutoSyncRetryDelayMs(attempts = 0): number {
  const [first, second, last] = autoSyncRetryDelaysMs;
  if (attempts >= 2) return last;
  return attempts >= 1 ? second : first;
}
