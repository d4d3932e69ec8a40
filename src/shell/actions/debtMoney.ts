import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { createDebtMoneyActions } from "../../finance/debts/sync/debtMoney";
import { useCollections } from "../state/collections";
import { requestOutboxSync } from "../sync/outboxSync";
import { followKeptDeletions } from "./deleteRecordWithUndo";
import { beginLocalChange } from "./localChange";

export const { keepDebtMoney, shareOldDebtMoney } = createDebtMoneyActions({
  beginLocalChange,
  getOwnerUid: getAccountDataOwner,
  listFinances: () => useCollections.getState().finances,
  onDeletionsKept: followKeptDeletions,
  sendNow: requestOutboxSync,
});
