import type { FinanceDebtRecord } from "../records/debtRecord";

interface DebtLists {
  /** The device's list when the cloud was asked. */
  asked: readonly FinanceDebtRecord[];
  /** The device's list when the cloud answered. */
  local: readonly FinanceDebtRecord[];
  cloud: readonly FinanceDebtRecord[];
  /** Deleted on this device, but not yet in the cloud. */
  deletedIds: readonly string[];
}

/**
 * Whether the device has changes that the cloud hasn't confirmed. That includes records from before there was a cloud.
 */
export const isWaitingForCloud = ({ cloudSyncPending, cloudUpdatedAt }: FinanceDebtRecord): boolean =>
  cloudSyncPending || !cloudUpdatedAt;

/**
 * The device's new list after reading the whole cloud, newest first. Records that wait for the cloud or changed while
 * it answered stay as they are here. All others are taken from the cloud, and those it lacks were deleted elsewhere.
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
