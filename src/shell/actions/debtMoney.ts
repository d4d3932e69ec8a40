import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { createDebtMoneyActions } from "../../finance/debts/sync/debtMoney";
import { requestOutboxSync } from "../sync/outboxSync";
import { followKeptDeletions } from "./deleteRecordWithUndo";
import { beginLocalChange } from "./localChange";

export const { keepDebtMoney, shareOldDebtMoney } = createDebtMoneyActions({
  beginLocalChange,
  getOwnerUid: getAccountDataOwner,
  onDeletionsKept: followKeptDeletions,
  sendNow: requestOutboxSync,
});
