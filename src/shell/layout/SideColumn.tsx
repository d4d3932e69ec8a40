/*
 * Draws the side menu in its three forms: a column of icons, a full column, and a drawer over the
 * page. Which one applies follows from the width of the screen, the stored choice to collapse it
 * and the open state in the navigation store, which other parts of the shell can change too.
 * `SideColumn` works out `compact` once and hands it to the heading, the store row, the list and
 * the footer, so that they all change form together. The entries arrive ready made and are only
 * put in the user's order here.
 */
import { MessagesSquare, PanelLeftClose, PanelLeftOpen } from "lucide-react";
import { type RefObject, useEffect, useId, useRef, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { isStoreMember } from "../../core/rules/storeMembership";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";
import { useIsRoomyScreen, useIsWideScreen } from "../../ui/useIsWideScreen";
import { isMultiStoreProfile } from "../actions/multiStoreAccess";
import { openTab } from "../actions/selectTab";
import { useUnreadChats } from "../notifications/unreadChats";
import type { NavTab } from "../settings/tabIds";
import { useInvite } from "../state/invite";
import { setIsMobileMenuOpen, useNavigation } from "../state/navigation";
import { isAccountOwner } from "../state/openStore";
import { useSession } from "../state/session";
import { MenuBadge } from "./menu/MenuBadge";
import { SideMenuNav } from "./menu/SideMenuNav";
import { useMenuDrawer } from "./menu/useMenuDrawer";
import { useMenuOrder } from "./menu/useMenuOrder";
import type { MenuReorderActions } from "./menu/useMenuReorder";
import { SideColumnFooter } from "./SideColumnFooter";
import { StoreLogo } from "./StoreLogo";
import { StorePicker } from "./StorePicker";
import type { MenuInput } from "./tabEntries";

/**
 * The same flags, store and profile that the menus are built from, passed on to the parts below as
 * one `input`.
 */
interface SideColumnProps extends Pick<MenuInput, "flags" | "store" | "profile"> {
  items: NavTab[];
  menuActionsRef: RefObject<MenuReorderActions | null>;
}

/**
 * Holds "1" for collapsed and "0" for expanded. A device that has stored nothing starts expanded.
 */
const COLLAPSED_KEY = "quorvi-desktop-sidebar-collapsed";

/**
 * The menu beside the page. A tablet needs its width for the sale: there only the icons stand beside it, and the whole
 * menu opens over it, as on a phone.
 */
export function SideColumn({ items, menuActionsRef, ...input }: SideColumnProps) {
  const isOpen = useNavigation(({ isMobileMenuOpen }) => isMobileMenuOpen);
  const isWideScreen = useIsWideScreen();
  const isRoomyScreen = useIsRoomyScreen();
  // Read once, when the column is first drawn; after that the state leads and storage only
  // follows.
  const [isCollapsed, setIsCollapsed] = useState(() => readStored(COLLAPSED_KEY) === "1");
  // On a roomy screen the stored choice decides. On a wide one that isn't roomy there are icons
  // until the menu is opened. On a phone it is never compact: the drawer is either whole or out of
  // sight.
  const compact = isRoomyScreen ? isCollapsed : isWideScreen && !isOpen;
  // The administration entry is kept apart from the sortable ones, because the footer shows it.
  const { orderedPrimaryMenuItems, adminMenuItem, persistMenuOrder } = useMenuOrder(items);
  const panel = useRef<HTMLElement>(null);
  const backdrop = useRef<HTMLDivElement>(null);
  useMenuDrawer(panel, backdrop);
  // A turned tablet has room for it, and then there is nothing left to close.
  useEffect(() => {
    // Runs at the first draw too, so a roomy screen also closes a menu that was left open in the
    // store.
    if (isRoomyScreen) setIsMobileMenuOpen(false);
  }, [isRoomyScreen]);
  const maySeeStores = useMaySeeStores(input);
  // One button with two meanings: on a roomy screen it changes the lasting choice, on a smaller
  // one it only opens or closes the drawer and stores nothing.
  const toggleWidth = () => {
    if (!isRoomyScreen) {
      setIsMobileMenuOpen(!isOpen);
      return;
    }
    // Writes the state that is about to come: a collapsed column stores "0" and then expands.
    writeStored(COLLAPSED_KEY, isCollapsed ? "0" : "1");
    setIsCollapsed(!isCollapsed);
  };
  return (
    <>
      {isOpen && (
        <div
          ref={backdrop}
          onPointerDown={({ nativeEvent }) => {
            // The backdrop disappears as soon as it is pressed, before the browser sends the click
            // that belongs to the same press. The guard is armed first, so that this click doesn't
            // land on whatever lies beneath.
            armGhostClickGuard(nativeEvent);
            setIsMobileMenuOpen(false);
          }}
          className="fixed inset-0 z-219 bg-shade backdrop-blur-xs lg:hidden"
        />
      )}
      <aside
        ref={panel}
        data-quorvi-app-sidebar="true"
        data-quorvi-desktop-sidebar-layout={compact ? "compact" : "expanded"}
        className={`relative z-220 flex shrink-0 flex-col border-line border-r bg-surface transition-[width,margin,translate] duration-200 max-md:fixed max-md:inset-y-0 max-md:left-0 max-md:pt-(--quorvi-safe-top) ${isOpen ? "" : "max-md:invisible max-md:-translate-x-full"} ${compact ? "w-16" : "md:max-lg:-mr-56 w-72"} low:overflow-y-auto low:overscroll-contain`}
      >
        <Heading compact={compact} onToggleWidth={toggleWidth} store={input.store} />
        {(hasChats(input.flags) || maySeeStores) && (
          <StoreRow compact={compact} maySeeStores={maySeeStores} {...input} />
        )}
        <SideMenuNav
          orderedPrimaryMenuItems={orderedPrimaryMenuItems}
          persistMenuOrder={persistMenuOrder}
          compact={compact}
          actionsRef={menuActionsRef}
        />
        <SideColumnFooter compact={compact} adminMenuItem={adminMenuItem} {...input} />
      </aside>
    </>
  );
}

/** Whether the store's own row leads to the chats, also for people who may open no other page of the store's. */
const hasChats = ({ canManageStoreSettings, internalChatAvailable, sellerMode }: MenuInput["flags"]) =>
  canManageStoreSettings || (internalChatAvailable && !sellerMode);

/** Whoever looks after the store sees the account's others too, and so does a cashier who may work in all of them. */
function useMaySeeStores({ flags, profile }: Pick<MenuInput, "flags" | "profile">): boolean {
  const invited = useInvite(({ session }) => session);
  // Two conditions must hold: the session may change stores at all, as the account's owner or as a
  // profile for several stores, and the profile manages the store or is a member of it. A cashier
  // with rights in one store fails the first and sees no picker.
  const mayChangeStore = useSession((session) => isAccountOwner(session) || isMultiStoreProfile(session, invited));
  return mayChangeStore && (flags.canManageStoreSettings || isStoreMember(profile));
}

interface HeadingProps extends Pick<MenuInput, "store"> {
  compact: boolean;
  onToggleWidth: () => void;
}

/**
 * Hidden at phone width, where the drawer is closed by its backdrop and not by this button.
 */
function Heading({ compact, onToggleWidth, store }: HeadingProps) {
  const { translate } = useQuorviLanguage();
  // The label names what a press will do, while `aria-expanded` tells how the column stands now.
  const label = compact
    ? translate("Expandir menú lateral", "Expand sidebar")
    : translate("Ocultar menú lateral", "Collapse sidebar");
  const Icon = compact ? PanelLeftOpen : PanelLeftClose;
  return (
    <header className={`flex items-center gap-3 p-3 max-md:hidden ${compact ? "justify-center" : ""}`}>
      {!compact && (
        <>
          <StoreLogo store={store} className="size-10 shrink-0" />
          <div className="min-w-0 flex-1">
            <p className="font-bold">Quorvi</p>
            <p className="text-caption text-muted">Business Manager</p>
          </div>
        </>
      )}
      <button
        type="button"
        aria-label={label}
        title={label}
        aria-expanded={!compact}
        onClick={onToggleWidth}
        className="grid size-10 place-items-center rounded-control text-muted hover:bg-surface-2 hover:text-ink pointer-coarse:size-11"
      >
        <Icon size={20} strokeWidth={1.8} aria-hidden />
      </button>
    </header>
  );
}

interface StoreRowProps extends Pick<MenuInput, "flags" | "store"> {
  compact: boolean;
  maySeeStores: boolean;
}

/**
 * The picker has the store's id as its key, so a change of store builds it anew and drops whatever
 * state it held. The icon column has no room for it and keeps only the chat button.
 */
function StoreRow({ compact, maySeeStores, flags, store }: StoreRowProps) {
  const { translate } = useQuorviLanguage();
  const label = translate("Abrir chats", "Open chats");
  const { all: unread } = useUnreadChats();
  // Ties the button to its badge for screen readers, and only while something is unread.
  const badgeId = useId();
  return (
    <div className={`flex items-start gap-2 px-3 pb-1 max-md:pt-3 ${compact ? "justify-center" : ""}`}>
      {!compact && maySeeStores && <StorePicker key={store?.id} store={store} isRestaurant={flags.restaurantMode} />}
      {hasChats(flags) && (
        <button
          type="button"
          aria-label={label}
          title={label}
          aria-describedby={unread > 0 ? badgeId : undefined}
          onClick={() => {
            // The button also shows for whoever manages the store when the internal chat isn't
            // available; it then leads to support.
            openTab(flags.internalChatAvailable ? "internalChat" : "support");
            // On a small screen the open drawer would otherwise still cover the page just chosen.
            setIsMobileMenuOpen(false);
          }}
          className="relative grid size-11 shrink-0 place-items-center rounded-control bg-brand text-on-brand"
        >
          <MessagesSquare size={20} strokeWidth={1.8} aria-hidden />
          <MenuBadge id={badgeId} count={unread} className="absolute -top-1.5 -right-1.5" />
        </button>
      )}
    </div>
  );
}
