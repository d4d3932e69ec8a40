import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { toValidDate } from "../../../core/rules/text";
import type { DebtBalanceAdjustment, DebtPayment, FinanceDebtRecord } from "../records/debtRecord";

type Movement = Pick<DebtPayment | DebtBalanceAdjustment, "date" | "appliedAt">;

const getTime = ({ date, appliedAt }: Movement): number => toValidDate(date || appliedAt).getTime();

/** Those of one moment stay in their order. */
export const sortNewestFirst = <Item extends Movement>(movements: readonly Item[]): Item[] =>
  [...movements].sort((one, other) => getTime(other) - getTime(one));

/** What came later was worked out with it: only the newest payment can be changed. */
export const isNewestPayment = ({ payments }: FinanceDebtRecord, { id }: DebtPayment): boolean =>
  sortNewestFirst(payments)[0]?.id === id;

export const formatMovementMoment = ({ date, appliedAt }: Movement): string =>
  formatDateAndTime(toValidDate(date || appliedAt));
