import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import type { TeamProfile } from "../../../core/rules/profiles";
import RestaurantOperationsBoard from "../../../restaurant/operations/RestaurantOperationsBoard";
import { getOperationCapabilities } from "../../../restaurant/staff/operationCapabilities";
import { useOpenStore } from "../../state/openStore";
import { useRestaurantOperations } from "../../state/restaurant";
import { useSession } from "../../state/session";

/** A restaurant's orders, kitchen and tables. */
export default function OperationsTab() {
  const { store, profile } = useOpenStore();
  if (!store || !profile) return null;
  // Another person, or another restaurant, finds nothing open.
  return <StoreOperations key={`${store.id}:${profile.id}`} profile={profile} />;
}

function StoreOperations({ profile }: { profile: TeamProfile }) {
  const isOnline = useSession((session) => session.isOnline);
  const queue = useRestaurantOperations(useShallow(({ operations, ...shown }) => shown));
  const operations = useRestaurantOperations((held) => held.operations);
  const ownCapabilities = useMemo(() => getOperationCapabilities(profile), [profile]);
  return (
    <RestaurantOperationsBoard
      {...operations}
      capabilities={queue.areCapabilitiesKnown ? operations.capabilities : ownCapabilities}
      orders={queue.orders}
      focusRequest={queue.focusRequest}
      refreshing={queue.isRefreshing}
      updatingOrderId={queue.updatingOrderId}
      lastUpdatedAt={queue.lastUpdatedAt}
      isOnline={isOnline}
      cacheState={queue.cacheNotice}
    />
  );
}
