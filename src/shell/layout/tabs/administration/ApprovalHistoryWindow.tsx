import type { AdminWindowProps } from "../../../../admin/adminSections";
import { ApprovalHistory } from "../../../../admin/approvals/ApprovalHistory";
import type { DayRange } from "../../../../admin/approvals/approvalLists";
import { useApprovalsVisit } from "../../../state/approvalsVisit";
import { useCollections } from "../../../state/collections";
import { useSession } from "../../../state/session";
import { getStoreRecords } from "../../../state/storeRecords";
import { getActiveStoreId } from "../../../state/storeViews";

export default function ApprovalHistoryWindow(props: AdminWindowProps) {
  const storeId = useSession(getActiveStoreId);
  const authorizationLogs = useCollections((collections) => getStoreRecords(collections.authorization_logs, storeId));
  const days = useApprovalsVisit((visit) => visit.days);
  return <ApprovalHistory {...props} authorizationLogs={authorizationLogs} days={days} onDaysChange={changeDays} />;
}

const changeDays = (change: Partial<DayRange>) =>
  useApprovalsVisit.setState(({ days }) => ({ days: { ...days, ...change } }));
