import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { toValidDate } from "../../../core/rules/text";
import type { DebtBalanceAdjustment, DebtPayment, FinanceDebtRecord } from "../records/debtRecord";

type Movement = Pick<DebtPayment | DebtBalanceAdjustment, "date" | "appliedAt">;

const getTime = ({ date, appliedAt }: Movement): number => toValidDate(date || appliedAt).getTime();

/** Movements of the same moment keep their order. */
export const sortNewestFirst = <Item extends Movement>(movements: readonly Item[]): Item[] =>
  [...movements].sort((one, other) => getTime(other) - getTime(one));

/** Only the newest payment can be changed, since later ones were calculated from it. */
export const isNewestPayment = ({ payments }: FinanceDebtRecord, { id }: DebtPayment): boolean =>
  sortNewestFirst(payments)[0]?.id === id;

export const formatMovementMoment = ({ date, appliedAt }: Movement): string =>
  formatDateAndTime(toValidDate(date || appliedAt));
