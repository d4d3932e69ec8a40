/*
 * Assembles the open store's screen from the strips, the side column, the page, the bottom bar and
 * the dialogs. Store, profile and flags come from `useOpenStore`; together with the pending
 * numbers they form one input from which both menus are built. The ids of the side menu's entries
 * go on to `OpenTab`, which runs the hooks for navigation and loading as a component of its own,
 * so that what those hooks subscribe to redraws it and not the layout.
 */
import { useRef } from "react";
import { StoreReadyDialog } from "../../admin/stores/StoreReadyDialog";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { isDeveloperEmail } from "../../core/rules/profiles";
import { isChatIsolated } from "../../core/settings/edition";
import { GuidesPdfProgressToast } from "../../ui/feedback/GuidesPdfProgressToast";
import { useExitAdministrationEvent } from "../actions/leaveAdministration";
import { useLeaveUnavailableTab } from "../actions/leaveUnavailableTab";
import { useRestaurantStart } from "../actions/startSection";
import { useNativeSessionState } from "../boot/nativeSessionState";
import { ChatTipDialog } from "../install/ChatTipDialog";
import { useBuyersInbox } from "../loading/buyersInbox";
import { useStoreMirror } from "../loading/cacheMirror";
import { useLiveStore } from "../loading/useLiveStore";
import { useTabCollections } from "../loading/useTabCollections";
import { usePendingNavigation } from "../notifications/pendingNavigation";
import { useDebtHandOvers } from "../services/debtHandOvers";
import { setStoreReadyNotice, useNotices } from "../services/notices";
import type { TabId } from "../settings/tabIds";
import { countOpenOrders, useBuyersRecords } from "../state/buyersInbox";
import { useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { usePendingCounts } from "../state/pendingCounts";
import { useSession } from "../state/session";
import { useWaitingUpdateNotice } from "../updates/waitingUpdateNotice";
import { AppReadyContainer } from "./AppReadyContainer";
import { MobileBottomNav } from "./bottomBar/MobileBottomNav";
import { useBottomBarEditor } from "./bottomBar/useBottomBarEditor";
import { CatalogDecisionDialog } from "./CatalogDecisionDialog";
import { ClockStrip } from "./ClockStrip";
import { buildSideMenuItems } from "./menu/sideMenuItems";
import type { MenuReorderActions } from "./menu/useMenuReorder";
import { countAdminRequests, type PendingWork } from "./pendingWork";
import { SideColumn } from "./SideColumn";
import { SyncStrip } from "./SyncStrip";
import { TabContent } from "./TabContent";
import { usePageTop } from "./usePageTop";

/** The open store: its pages, and the menus that lead to them. */
export default function MainLayout() {
  const { translate } = useQuorviLanguage();
  const { store, profile, flags } = useOpenStore();
  // The selector gives only the answer, so other changes of the session don't redraw the layout
  // through this line.
  const isDeveloper = useSession(({ authUser }) => isDeveloperEmail(authUser?.email));
  const isStoreReadyNoticeOpen = useNotices((notices) => notices.isStoreReadyNoticeOpen);
  // Both menus receive this same ref, which lets them share the reorder actions; writing to a ref
  // draws nothing anew.
  const menuActionsRef = useRef<MenuReorderActions>(null);
  const page = useRef<HTMLDivElement>(null);
  usePageTop(page);
  // Without an open store the id is an empty string, here and in the elements below: hooks must
  // run at every draw, so they are given an id that matches no store instead of being skipped.
  const input = { flags, store, profile, translate, pending: usePendingWork(store?.id ?? "") };
  // Only the side menu learns whether this is a developer; the bottom bar is built from the same
  // input without it.
  const menuItems = buildSideMenuItems({ ...input, isDeveloper });
  const bottomBar = useBottomBarEditor(input);

  return (
    <AppReadyContainer className="flex min-h-0 grow basis-0 flex-col">
      <OpenTab storeId={store?.id ?? ""} profileId={profile?.id ?? ""} menuTabs={menuItems.map(({ id }) => id)} />
      <GuidesPdfProgressToast />
      <ClockStrip storeId={store?.id ?? ""} />
      <SyncStrip
        storeId={store?.id ?? ""}
        isRestaurant={flags.restaurantMode}
        canManageStoreSettings={flags.canManageStoreSettings}
      />
      <div ref={page} className="flex min-h-0 flex-1">
        <SideColumn items={menuItems} menuActionsRef={menuActionsRef} flags={flags} store={store} profile={profile} />
        <TabContent />
      </div>
      <MobileBottomNav
        bar={bottomBar}
        canManageStoreSettings={flags.canManageStoreSettings}
        canOpenAdministration={flags.canOpenAdministration}
        pendingAdminCount={input.pending.adminRequests}
        menuActionsRef={menuActionsRef}
      />
      {/* What is wrong with the owner's identity concerns nobody at the till, who would close it before the owner has read it. */}
      {store && flags.canManageStoreSettings && <CatalogDecisionDialog store={store} />}
      {isChatIsolated() && <ChatTipDialog />}
      <StoreReadyDialog isOpen={isStoreReadyNoticeOpen} onClose={() => setStoreReadyNotice(false)} />
    </AppReadyContainer>
  );
}

/** The pending work in numbers, so that the menus are redrawn only when one of them changes. */
function usePendingWork(storeId: string): PendingWork {
  const counts = usePendingCounts();
  // The selector returns a number, and an equal number causes no draw: if a row changes and the
  // count is 2 before and after, the menus stay as they are.
  const adminRequests = useCollections((collections) => countAdminRequests(collections, storeId));
  // The account's owner is asked for anew whenever the selector runs, so the count isn't tied to
  // an owner remembered from an earlier draw.
  const buyersInbox = useBuyersRecords((inbox) => countOpenOrders(inbox, { ownerUid: getAccountDataOwner(), storeId }));
  // The two counts made here come last and would win over fields of the same name in `counts`.
  return { ...counts, adminRequests, buyersInbox };
}

/**
 * Both ids are empty strings as long as there is no store or no profile.
 */
interface OpenTabProps {
  storeId: string;
  profileId: string;
  menuTabs: TabId[];
}

/** Follows from page to page. It draws nothing, so that a change of page doesn't draw the layout anew. */
function OpenTab({ storeId, profileId, menuTabs }: OpenTabProps) {
  // React runs the effects of one component in the order of its hooks, so whatever the
  // restaurant's start sets up comes before the check for tabs that can't be shown. Keep this in
  // mind when moving a line.
  useRestaurantStart();
  useLeaveUnavailableTab();
  useExitAdministrationEvent();
  useWaitingUpdateNotice();
  useNativeSessionState(profileId, menuTabs);
  usePendingNavigation();
  // Needs both: with the store "shop" and an empty profile id this is false. The hook itself is
  // still called, since only its argument may depend on a condition.
  useDebtHandOvers(storeId !== "" && profileId !== "");
  useTabCollections();
  useLiveStore();
  // One call for each kind of record, both unconditional, so the order of hooks never changes.
  useBuyersInbox("orders");
  useBuyersInbox("forms");
  useStoreMirror();
  return null;
}
