import { GripHorizontal } from "lucide-react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import type { LongPressProps } from "../../../ui/gestures/longPressBindings";
import { useTouchReorder } from "../../../ui/gestures/useTouchReorder";
import type { NavTab, TabId } from "../../settings/tabIds";
import { useNavigation } from "../../state/navigation";
import type { BottomBar } from "./useBottomBarEditor";

interface BottomBarItemsProps {
  bar: BottomBar;
  onOpen: (id: TabId) => void;
  getLongPressProps: (id: TabId) => LongPressProps;
  className: string;
}

const LIST_ID = "quorvi-bottom-nav-inline-edit";
/** Pixels, as the buttons beside it have: they don't grow with people's letters. */
const SLOT = 40;
/** Menu, administration and the space around them. */
const BESIDE = 132;

/** The shortcuts in the middle of the bottom bar. While the bar is being changed, each is dragged instead of opened. */
export function BottomBarItems({ bar, onOpen, getLongPressProps, className }: BottomBarItemsProps) {
  const { translate } = useQuorviLanguage();
  const { items, isEditing, isSaving, moveItem } = bar;
  const { draggingId, getItemProps, getHandleProps } = useTouchReorder({
    listId: LIST_ID,
    axis: "x",
    disabled: !isEditing || isSaving,
    deferMoveUntilRelease: true,
    prepareLayoutOnEnable: true,
    layoutVersion: items.map(({ id }) => id).join("|"),
    onMove: moveItem,
  });
  return (
    <ul
      data-quorvi-reorder-scroll={LIST_ID}
      style={{ width: `min(${Math.max(1, items.length) * SLOT + 8}px, 100vw - ${BESIDE}px)` }}
      className={`flex h-11 overflow-hidden px-1 ${isEditing ? "ring-2 ring-surface" : ""} ${className}`}
    >
      {items.map(({ id, label, icon, hasPendingDot }) => (
        <li
          key={id}
          {...getItemProps(id)}
          className={`relative min-w-0 flex-1 text-inherit ${draggingId === id ? "opacity-60" : ""}`}
        >
          <Shortcut
            id={id}
            label={label}
            icon={icon}
            hasPendingDot={hasPendingDot}
            isEditing={isEditing}
            onOpen={onOpen}
            longPressProps={isEditing ? undefined : getLongPressProps(id)}
          />
          {isEditing && (
            <button
              type="button"
              disabled={isSaving}
              aria-label={translate(`Arrastrar ${label}`, `Drag ${label}`)}
              title={translate(`Mover ${label}`, `Move ${label}`)}
              {...getHandleProps(id)}
              className="absolute inset-0 flex justify-center disabled:cursor-wait"
            >
              <GripHorizontal size={14} aria-hidden />
            </button>
          )}
        </li>
      ))}
    </ul>
  );
}

interface ShortcutProps extends Pick<NavTab, "id" | "label" | "icon" | "hasPendingDot"> {
  isEditing: boolean;
  onOpen: (id: TabId) => void;
  longPressProps?: LongPressProps;
}

/** One shortcut. It finds out by itself whether its page is open, so that the others needn't be redrawn. */
function Shortcut({ id, label, icon: Icon, hasPendingDot, isEditing, onOpen, longPressProps }: ShortcutProps) {
  const isActive = useNavigation(({ activeTab }) => activeTab === id);
  return (
    <button
      type="button"
      aria-label={label}
      aria-current={isActive ? "page" : undefined}
      aria-disabled={isEditing}
      tabIndex={isEditing ? -1 : undefined}
      onClick={isEditing ? undefined : () => onOpen(id)}
      data-quorvi-long-press-context="bottomNav"
      data-quorvi-long-press-id={id}
      {...longPressProps}
      className={`grid size-full place-items-center ${isEditing ? "pt-2.5" : "active:scale-95"}`}
    >
      <span
        className={`relative grid size-9 place-items-center rounded-full ${isActive && !isEditing ? "bg-current/18" : ""}`}
      >
        <Icon size={20} strokeWidth={1.9} aria-hidden />
        {hasPendingDot && (
          <span className="absolute top-0.5 right-0.5 size-3 rounded-full border-2 border-brand bg-bad dark:border-surface-2" />
        )}
      </span>
    </button>
  );
}
