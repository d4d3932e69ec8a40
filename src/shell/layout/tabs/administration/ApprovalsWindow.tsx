import { useMemo } from "react";
import type { AdminWindowProps } from "../../../../admin/adminSections";
import { createDecisions } from "../../../../admin/approvals/decisions";
import { describeRequester } from "../../../../admin/approvals/describeRequester";
import { PendingApprovals } from "../../../../admin/approvals/PendingApprovals";
import { useRequestSubjects } from "../../../../admin/approvals/useRequestSubjects";
import { hasProfilePermission } from "../../../../core/rules/permissions";
import { mayApproveDiscounts } from "../../../../pos/sale/posDerived";
import { onCloudRecordDeleted, onCloudRecordsWritten, onCloudStockReturned } from "../../../actions/cloudRecords";
import { getCreditOrderOpener } from "../../../actions/openOrderActions";
import { onProfileSaved } from "../../../actions/team";
import { notifyAuthorizationEvent } from "../../../notifications/teamNotices";
import { showNotification } from "../../../services/notices";
import { useApprovalsVisit, usePendingRequests } from "../../../state/approvalsVisit";
import { useCollections } from "../../../state/collections";
import { isAccountOwner, useOpenStore } from "../../../state/openStore";
import { useSession } from "../../../state/session";
import { getStoreProducts } from "../../../state/storeProducts";
import { getStoreRecords } from "../../../state/storeRecords";

export default function ApprovalsWindow(props: AdminWindowProps) {
  const { store, profile, flags } = useOpenStore();
  const storeId = store?.id ?? "";
  const requests = usePendingRequests(storeId);
  const known = useRequestSubjects(requests.authorizations);
  const profiles = useCollections((collections) => collections.profiles);
  const userName = useSession(({ currentUserData }) => currentUserData?.name);
  const canWriteProfiles = useSession(isAccountOwner);
  const credentials = useApprovalsVisit((visit) => visit.credentials);
  const administratorId = profile?.id ?? "";
  const administratorName = profile?.name || userName || "Admin";
  const decisions = useMemo(
    () => openDecisions(storeId, { id: administratorId, name: administratorName }),
    [storeId, administratorId, administratorName],
  );
  if (!store || !profile) return null;
  const team = profiles.filter((other) => other.storeId === store.id);
  return (
    <PendingApprovals
      {...props}
      requests={requests}
      known={known}
      decisions={decisions}
      mayDecideDiscounts={mayApproveDiscounts({ sellerMode: flags.sellerMode, selectedProfile: profile })}
      mayManageProfiles={hasProfilePermission(profile, "profiles_manage")}
      describeRequester={(profileId) => describeRequester(profileId, { editor: profile, team, canWriteProfiles })}
      credentials={credentials}
      onCredentialChange={keepCredential}
      onOpenCreditOrder={getCreditOrderOpener(flags, "admin")}
    />
  );
}

const keepCredential = (requestId: string, credential: string) =>
  useApprovalsVisit.setState(({ credentials }) => ({ credentials: { ...credentials, [requestId]: credential } }));

const openDecisions = (storeId: string, administrator: { id: string; name: string }) =>
  createDecisions({
    storeId,
    administrator,
    getActiveInventory: () => getStoreProducts(useCollections.getState(), storeId),
    getRequests: () => getStoreRecords(useCollections.getState().authorization_logs, storeId),
    markDecided: (requestId, isDecided) =>
      useApprovalsVisit.setState(({ decidedIds }) => {
        const others = decidedIds.filter((id) => id !== requestId);
        return { decidedIds: isDecided ? [...others, requestId] : others };
      }),
    onCloudRecordsWritten,
    onCloudRecordDeleted,
    onStockReturned: () => onCloudStockReturned(storeId),
    onProfileSaved,
    notifyAuthorizationDecision: notifyAuthorizationEvent,
    showNotification,
  });
