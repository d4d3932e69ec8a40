/*
 * Draws one entry of the side menu as a button with icon, name and badge. A tap selects the
 * entry's page and closes the mobile menu; a long press goes out through onMenuLongPress, which
 * SideMenuNav uses to start arranging. The highlight follows the activeTab of the shared
 * navigation state, so no parent has to pass it in. While the menu is being arranged, neither tap
 * nor long press does anything here.
 */
import { useId } from "react";
import { useLongPress } from "../../../ui/gestures/useLongPress";
import { handleAppTabSelect } from "../../actions/selectTab";
import type { NavTab } from "../../settings/tabIds";
import { setIsMobileMenuOpen, useNavigation } from "../../state/navigation";
import { MenuBadge } from "./MenuBadge";
import { clearMenuReorderMarks } from "./menuReorderMarks";

interface SideMenuItemProps {
  item: NavTab;
  /** True if there is only room for the icon. */
  compact: boolean;
  /** The menu is being arranged: the entry opens nothing. */
  reorderMode?: boolean;
  onMenuLongPress?: () => void;
}

/** One page in the side menu. */
export function SideMenuItem({ item, compact, reorderMode = false, onMenuLongPress }: SideMenuItemProps) {
  // Without a badge the count is 0: MenuBadge then renders nothing, and aria-describedby is left
  // out so that it doesn't refer to a missing element.
  const { id, label, description, icon: Icon, badge = 0, className = "" } = item;
  const isActive = useNavigation(({ activeTab }) => activeTab === id);
  const badgeId = useId();
  const { getLongPressProps } = useLongPress({
    source: "menuLongPress",
    cancelDistance: 36,
    disablePointerCapture: true,
    // SideMenuNav renders the banner with this attribute, and only in reorder mode; the two have
    // to keep the same name.
    getVisualTarget: () => '[data-quorvi-menu-reorder-banner="true"]',
    onLongPress: onMenuLongPress,
  });
  const open = () => {
    if (reorderMode) return;
    clearMenuReorderMarks();
    handleAppTabSelect(id);
    setIsMobileMenuOpen(false);
  };
  // An entry's own className replaces the muted default, as "text-good" does for a shop's
  // finances. The active page ignores it, except during arranging, when no entry is highlighted.
  const colours =
    isActive && !reorderMode
      ? "bg-brand font-semibold text-on-brand"
      : `font-medium hover:bg-surface-2 ${className || "text-muted hover:text-ink"}`;
  return (
    <button
      type="button"
      onClick={open}
      title={compact ? label : description}
      aria-current={isActive ? "page" : undefined}
      aria-describedby={badge > 0 ? badgeId : undefined}
      data-menu-id={id}
      data-quorvi-long-press-context="menu"
      data-quorvi-long-press-id={id}
      {...(onMenuLongPress && !reorderMode && getLongPressProps({ id, context: "menu" }))}
      // A finger that moves scrolls the menu.
      style={{ touchAction: "pan-y" }}
      className={`relative flex min-h-10 w-full min-w-0 items-center gap-3 rounded-control px-3 text-left pointer-coarse:min-h-11 ${compact ? "justify-center" : ""} ${reorderMode ? "cursor-grab" : ""} ${colours}`}
    >
      <Icon size={20} strokeWidth={1.8} className="shrink-0" aria-hidden />
      <span className={compact ? "sr-only" : "min-w-0"}>{label}</span>
      <MenuBadge id={badgeId} count={badge} className={compact ? "absolute top-0 right-0" : "ml-auto"} />
    </button>
  );
}
