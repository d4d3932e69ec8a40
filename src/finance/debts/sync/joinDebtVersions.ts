import { hasSameContent } from "../../../core/rules/fingerprint";
import { layChanges } from "../../../store-settings/layChanges";
import { pickDebtContactFields } from "../records/debtForms";
import { applyBalanceAdjustments, replayDebtPayments } from "../records/debtPayments";
import type { DebtBalanceAdjustment, DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import type { WaitingChange } from "./waitingChanges";

type Movement = DebtPayment | DebtBalanceAdjustment;

/**
 * Joins what was done to a debt here and on other devices since the cloud last confirmed this device's version. If it
 * began anew with other conditions on one side, those win, and payments that it couldn't know of are carried over.
 */
export function joinDebtVersions(
  own: FinanceDebtRecord,
  cloud: FinanceDebtRecord,
  known: WaitingChange,
): FinanceDebtRecord {
  if (own.cloudUpdatedAt === cloud.updatedAt) return own;
  const isSameBeginning = own.resetCount === cloud.resetCount;
  const isOwnNewer = isSameBeginning
    ? own.revisionId !== known.confirmed?.revisionId
    : own.resetCount > cloud.resetCount;
  const conditions = joinContacts(isOwnNewer ? own : cloud, own, cloud, known);
  if (!isSameBeginning && !known.confirmed) return conditions;
  const payments = joinMovements(own.payments, cloud.payments, known);
  const increases = joinMovements(own.balanceAdjustments, cloud.balanceAdjustments, known);
  const isComplete =
    hasSameMovements(conditions.payments, payments) && hasSameMovements(conditions.balanceAdjustments, increases);
  if (isComplete) return conditions;
  const { storeId } = own;
  return replayDebtPayments(applyBalanceAdjustments(conditions, increases, storeId), payments, storeId);
}

/** Two people may correct the same contact: one its phone, the other its address. Of two other contacts, one is chosen. */
function joinContacts(
  conditions: FinanceDebtRecord,
  own: FinanceDebtRecord,
  cloud: FinanceDebtRecord,
  { confirmed }: WaitingChange,
): FinanceDebtRecord {
  if (!confirmed?.contact || own.revisionId === confirmed.revisionId) return conditions;
  const [mine, before, present] = [pickDebtContactFields(own), confirmed.contact, pickDebtContactFields(cloud)];
  const replacement = mine.contactId === before.contactId ? present : mine;
  const contact = mine.contactId === present.contactId ? layChanges(mine, before, present) : replacement;
  if (hasSameContent(contact, pickDebtContactFields(conditions))) return conditions;
  // No device has this version yet.
  return { ...conditions, ...contact, updatedAt: own.updatedAt };
}

/** Newest first. If both sides have changed a movement, the later edit wins. */
function joinMovements<Row extends Movement>(
  own: readonly Row[],
  cloud: readonly Row[],
  { confirmed, removedMovementIds }: WaitingChange,
): Row[] {
  const ownById = new Map(own.map((row) => [row.id, row]));
  const cloudIds = new Set(cloud.map(({ id }) => id));
  const isNewHere = ({ id }: Row) => !cloudIds.has(id) && !confirmed?.movementIds.includes(id);
  const shared = cloud
    .filter(({ id }) => ownById.has(id) || !removedMovementIds.includes(id))
    .map((row) => pickLaterEdit(row, ownById.get(row.id)));
  return [...own.filter(isNewHere), ...shared].sort((one, other) => getTime(other) - getTime(one));
}

const pickLaterEdit = <Row extends Movement>(row: Row, other: Row | undefined): Row =>
  other && (other.editedAt ?? "") > (row.editedAt ?? "") ? other : row;

const getTime = ({ appliedAt, date }: Movement) => Date.parse(appliedAt || date) || 0;

const hasSameMovements = (rows: readonly Movement[], others: readonly Movement[]): boolean =>
  rows.length === others.length &&
  rows.every(({ id, editedAt }, place) => {
    const other = others[place];
    return id === other?.id && editedAt === other.editedAt;
  });
