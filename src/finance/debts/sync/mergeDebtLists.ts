import type { FinanceDebtRecord } from "../records/debtRecord";

interface DebtLists {
  /** The device's list when the cloud was asked. */
  asked: readonly FinanceDebtRecord[];
  /** The same, by the time of the answer. */
  local: readonly FinanceDebtRecord[];
  cloud: readonly FinanceDebtRecord[];
  /** Deleted here, which the cloud has still to learn. */
  deletedIds: readonly string[];
}

/** Has the device something that the cloud hasn't confirmed? Its own records from before there was a cloud count too. */
export const isWaitingForCloud = ({ cloudSyncPending, cloudUpdatedAt }: FinanceDebtRecord): boolean =>
  cloudSyncPending || !cloudUpdatedAt;

/**
 * The device's list after a reading of all that the cloud has. What waits for the cloud, or changed while it answered, stays
 * as it is here; of the rest the cloud's copies hold, and what it lacks was deleted elsewhere. The newest first.
 */
export function mergeDebtLists({ asked, local, cloud, deletedIds }: DebtLists): FinanceDebtRecord[] {
  const before = new Map(asked.map((record) => [record.id, record]));
  const present = new Map(local.map((record) => [record.id, record]));
  const isOwn = (record: FinanceDebtRecord) =>
    isWaitingForCloud(record) || record.updatedAt !== before.get(record.id)?.updatedAt;

  const own = local.filter(isOwn);
  const others = cloud.filter(({ id }) => {
    const record = present.get(id);
    return record ? !isOwn(record) : !before.has(id) && !deletedIds.includes(id);
  });
  return [...own, ...others].sort(compareByChange);
}

const compareByChange = (one: FinanceDebtRecord, other: FinanceDebtRecord): number =>
  getChangeTime(other) - getChangeTime(one);

const getChangeTime = ({ updatedAt, createdAt }: FinanceDebtRecord) => Date.parse(updatedAt || createdAt) || 0;
