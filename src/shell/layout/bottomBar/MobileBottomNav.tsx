/*
 * Decides when the mobile bar is on screen and joins its parts: menu button, store shortcuts,
 * administration button, editing toolbar and the two long-press cards. A tap opens a page or the
 * menu, while a long press leads to editing the shortcuts or arranging the menu. The draft being
 * edited lives in the bar object handed in from above, so hiding the bar doesn't lose it. Both
 * gestures depend on the same permission to manage the store's settings.
 */
import { Menu, ShieldAlert } from "lucide-react";
import type { RefObject } from "react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { nameWithValues } from "../../../ui/controls/nameWithValues";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { useKeyboardViewportState } from "../../../ui/modal/keyboardViewportStore";
import { handleAppTabSelect } from "../../actions/selectTab";
import { showNotification } from "../../services/notices";
import type { TabId } from "../../settings/tabIds";
import { setIsMobileMenuOpen, useNavigation } from "../../state/navigation";
import type { MenuReorderActions } from "../menu/useMenuReorder";
import { BottomBarItems } from "./BottomBarItems";
import { BottomBarToolbar } from "./BottomBarToolbar";
import { LongPressCue } from "./LongPressCue";
import { PagePickerSheet } from "./PagePickerSheet";
import type { BottomBar } from "./useBottomBarEditor";
import { useCuedLongPress } from "./useCuedLongPress";

interface MobileBottomNavProps {
  bar: BottomBar;
  /**
   * Decides whether a long press shows its card or ends in a refusal, and whether the count of
   * waiting requests appears on the menu button.
   */
  canManageStoreSettings: boolean;
  /**
   * Affects the administration button alone, which stays in place but disabled when this is false.
   */
  canOpenAdministration: boolean;
  pendingAdminCount: number;
  /** The side menu's, so that a long press can open it to be arranged. */
  menuActionsRef: RefObject<MenuReorderActions | null>;
}

const KEYBOARD_PX = 80;

/** On narrow screens: the side menu, the store's shortcuts and administration, within reach of the thumb. */
export function MobileBottomNav(props: MobileBottomNavProps) {
  const isMobileMenuOpen = useNavigation((navigation) => navigation.isMobileMenuOpen);
  const isConversationOpen = useNavigation((navigation) => navigation.isConversationOpen);
  const { isKeyboardOpen, keyboardState, keyboardHeight } = useKeyboardViewportState();
  // One of the three signals is enough to hide the bar, so it goes away even if the others lag
  // behind. By height alone, 80 still counts as closed and 81 as typing.
  const isTyping = isKeyboardOpen || keyboardState !== "closed" || keyboardHeight > KEYBOARD_PX;
  // The picker sits outside the condition, so it stays mounted when the menu, a conversation or
  // the keyboard takes the bar away.
  return (
    <>
      {!isMobileMenuOpen && !isConversationOpen && !isTyping && <VisibleBar {...props} />}
      <PagePickerSheet bar={props.bar} />
    </>
  );
}

/** In light mode the bar has the store's colours, and in dark mode it is always dark. */
const PIECE =
  "border border-transparent bg-brand text-on-brand shadow-lg dark:border-line dark:bg-surface-2 dark:text-ink";
/**
 * When disabled, just the icon fades: the selector matches a direct svg child, so the count on the
 * menu button, which is a span, keeps its full strength.
 */
const ROUND_BUTTON = `relative grid size-11 shrink-0 place-items-center rounded-full disabled:[&>svg]:opacity-40 ${PIECE}`;

/**
 * Mounted only while the bar may be seen, so the gesture hooks and the refs to their cards begin
 * anew each time it returns.
 */
function VisibleBar(props: MobileBottomNavProps) {
  const { bar, canManageStoreSettings, canOpenAdministration, pendingAdminCount, menuActionsRef } = props;
  const { translate } = useQuorviLanguage();
  const { isEditing } = bar;
  // Without the permission the count becomes 0, which removes the badge and also keeps the number
  // out of the button's spoken name.
  const shownCount = canManageStoreSettings ? pendingAdminCount : 0;
  // Sets the menu open instead of toggling it. It serves the click, the tap and the long press, so
  // running twice for one touch still leaves the menu open.
  const openMenu = () => setIsMobileMenuOpen(true);

  // One gesture handler serves all the shortcuts: each button passes its own page id in the
  // context, and a tap reads it from there. The context also names the place, "bottomNav", to tell
  // these presses from the menu button's.
  const shortcut = useCuedLongPress<{ id: TabId; context: string }>({
    source: "bottomNavLongPress",
    isAllowed: canManageStoreSettings,
    cueSelector: '[data-quorvi-bottom-nav-edit-cue="true"]',
    onTap: ({ id }) => handleAppTabSelect(id),
    // People who may edit confirm it on the card; the others are told that they may not.
    onLongPress: () => canManageStoreSettings || bar.openQuickNavEditor(),
  });
  // This long press needs no confirmation, so its card holds only text. The shortcuts' card has
  // buttons, because there the press merely offers to edit.
  const menu = useCuedLongPress({
    source: "menuLongPress",
    isAllowed: canManageStoreSettings,
    cueSelector: '[data-quorvi-menu-reorder-cue="true"], [data-quorvi-menu-reorder-banner="true"]',
    onTap: openMenu,
    onLongPress() {
      // Refuses before the menu is opened, so somebody without the permission stays where they
      // were and sees just the notice.
      if (!canManageStoreSettings) {
        showNotification("No tienes permiso para ordenar el menu.", "error");
        return;
      }
      openMenu();
      // The ref is read at the moment of the press, not at render. While it is null, the menu
      // still opens, only without starting to arrange it.
      menuActionsRef.current?.activateFirst();
    },
  });
  // Closes the card before editing starts. The card is rendered whether or not the bar is being
  // edited, and its layer, 215, lies above the toolbar's 212, so left open it could cover the
  // tools.
  const edit = () => {
    shortcut.closeCue();
    bar.openQuickNavEditor();
  };

  return (
    <>
      {isEditing && <BottomBarToolbar bar={bar} />}
      <nav
        aria-label={translate("Navegación principal móvil", "Main mobile navigation")}
        // A veil keeps the page that scrolls beneath from mixing with the buttons.
        className="quorvi-mobile-nav-shell pointer-events-none fixed inset-x-0 bottom-0 z-210 bg-linear-to-t from-75% from-app px-3 pb-[max(0.35rem,var(--quorvi-mobile-safe-bottom))] md:hidden in-[.quorvi-modal-open]:hidden in-[.quorvi-store-settings-open]:hidden"
      >
        <div className="pointer-events-auto mx-auto flex max-w-md items-center justify-between">
          <button
            type="button"
            aria-label={nameWithValues(translate("Abrir menú", "Open menu"), shownCount)}
            disabled={isEditing}
            onClick={openMenu}
            data-quorvi-long-press-context="menu"
            data-quorvi-long-press-id="mobile-menu-trigger"
            {...menu.getLongPressProps({ id: "mobile-menu-trigger", context: "menu" })}
            className={ROUND_BUTTON}
          >
            <Menu size={21} aria-hidden />
            {shownCount > 0 && (
              <span className="absolute -top-1.5 -right-1.5 grid h-5 min-w-5 place-items-center rounded-full bg-bad px-1 font-bold text-app text-caption tabular-nums">
                {shownCount}
              </span>
            )}
          </button>
          <BottomBarItems
            bar={bar}
            onOpen={handleAppTabSelect}
            getLongPressProps={(id) => shortcut.getLongPressProps({ id, context: "bottomNav" })}
            className={`rounded-full ${PIECE}`}
          />
          <AdministrationButton disabled={!canOpenAdministration || isEditing} />
        </div>
      </nav>
      <LongPressCue
        ref={shortcut.cueRef}
        data-quorvi-bottom-nav-edit-cue="true"
        title={translate("Editar accesos rápidos", "Edit shortcuts")}
        text={translate(
          "Personaliza las páginas visibles y el orden de la barra inferior.",
          "Choose which pages appear and arrange the bottom navigation.",
        )}
      >
        <div className="grid grid-cols-2 gap-2">
          <QuorviSecondaryButton onClick={shortcut.closeCue}>{translate("Cancelar", "Cancel")}</QuorviSecondaryButton>
          <QuorviPrimaryButton onClick={edit}>{translate("Editar", "Edit")}</QuorviPrimaryButton>
        </div>
      </LongPressCue>
      <LongPressCue
        ref={menu.cueRef}
        data-quorvi-menu-reorder-cue="true"
        title={translate("Ordenar menú", "Reorder menu")}
        text={translate(
          "Quorvi abrirá el menú para que puedas reorganizar tus accesos.",
          "Quorvi will open the menu so you can rearrange your shortcuts.",
        )}
      />
    </>
  );
}

/**
 * Disabled both for people who can't open administration and during editing, when a stray tap
 * would lead away from the unfinished bar.
 */
function AdministrationButton({ disabled }: { disabled: boolean }) {
  const { translate } = useQuorviLanguage();
  // Marks the button as the current page for screen readers as well as by its size. Otherwise
  // aria-current is left undefined, which omits the attribute.
  const isActive = useNavigation(({ activeTab }) => activeTab === "admin");
  return (
    <button
      type="button"
      aria-label={translate("Administración", "Administration")}
      aria-current={isActive ? "page" : undefined}
      disabled={disabled}
      onClick={() => handleAppTabSelect("admin")}
      data-quorvi-bottom-nav-admin="true"
      className={`${ROUND_BUTTON} ${isActive ? "scale-105" : ""}`}
    >
      <ShieldAlert size={20} aria-hidden />
    </button>
  );
}
