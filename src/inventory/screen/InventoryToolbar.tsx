/*
 * Draws the top of the inventory page: the title, the search, a menu of further tasks and a row of
 * buttons. The tasks come in as optional callbacks, and both the menu and the row first list all
 * their candidates and then drop those without a callback. The right to edit works the same way in
 * the menu, by taking the callback away. The measured width of the bar decides whether the buttons
 * sit beside the title with words or below it as a grid of icons.
 */
import {
  ArchiveRestore,
  Bell,
  Boxes,
  ClipboardCheck,
  CookingPot,
  Download,
  EyeOff,
  FileInput,
  Package,
  Plus,
  ScrollText,
  Store,
  TrendingUp,
  Truck,
  UtensilsCrossed,
} from "lucide-react";
import { useRef } from "react";
import { nameWithValues } from "../../ui/controls/nameWithValues";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ActionsMenu } from "../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { PageHead } from "../../ui/PageHead";
import { useIsNarrowerThan } from "../../ui/useIsNarrowerThan";
import { InventorySearchBox } from "./InventorySearchBox";
import { getInventoryTexts } from "./inventoryTexts";

/** The tasks that can be opened from here. One that is missing has no button. */
export interface InventoryTasks {
  onOpenSuppliers?: () => void;
  onOpenTrends?: () => void;
  onOpenCatalog?: () => void;
  onOpenInventoryVerification?: () => void;
  onOpenMovementReport?: () => void;
  onOpenHiddenProducts?: () => void;
  /**
   * If it is missing, it counts as zero, and the menu entry shows no number.
   */
  hiddenProductsCount?: number;
  onOpenCatalogImport?: () => void;
  onExportBackup?: () => void;
  onRestoreBackup?: () => void;
  /**
   * While true, the entry for restoring stays in the menu but is disabled and says that the copy
   * is being read.
   */
  isReadingBackup?: boolean;
}

interface InventoryToolbarProps extends InventoryTasks {
  restaurantMode: boolean;
  canEdit: boolean;
  searchTerm: string;
  setSearchTerm: (searchTerm: string) => void;
  inventoryAlertsCount: number;
  /** True for a moment when there are new alerts. */
  inventoryAlertBump: boolean;
  componentGroupsCount: number;
  onOpenAlerts: () => void;
  onOpenComponentGroups: () => void;
  /**
   * Required even if `canEdit` is false, though no button calls it then.
   */
  onOpenCreate: () => void;
}

/**
 * The first width that counts as wide: a bar of 1,119 pixels is compact, one of 1,120 is not.
 */
const WIDE_PX = 1_120;

/** Depending on its own width, it shows buttons with words, or icons on a line of their own. */
export function InventoryToolbar(props: InventoryToolbarProps) {
  const { restaurantMode, searchTerm, setSearchTerm } = props;
  const bar = useRef<HTMLDivElement>(null);
  // Measures the bar and not the window, so whatever takes space beside the bar can make it
  // compact on a large screen as well.
  const isCompact = useIsNarrowerThan(WIDE_PX, bar);
  const texts = getInventoryTexts(restaurantMode);
  // Prepared once and placed in one of two spots: among the actions of the title when wide, or
  // below the title when compact.
  const buttons = <ToolbarButtons {...props} isCompact={isCompact} />;
  return (
    <div
      ref={bar}
      data-quorvi-inventory-toolbar-layout={isCompact ? "compact" : "wide"}
      // On a phone the open search lies over the title.
      className="flex flex-col gap-2 p-3 max-sm:has-data-[open=true]:[&_h1]:opacity-0 sm:p-4"
    >
      <PageHead
        icon={restaurantMode ? UtensilsCrossed : Package}
        title={texts.title}
        actions={
          <>
            <InventorySearchBox
              label={texts.search}
              placeholder={texts.searchPlaceholder}
              searchTerm={searchTerm}
              setSearchTerm={setSearchTerm}
            />
            <ActionsMenu id="inventory:actions-menu" label={texts.moreActions} entries={listMenuEntries(props)} />
            {!isCompact && buttons}
          </>
        }
      />
      {isCompact && buttons}
    </div>
  );
}

interface Task extends Omit<MenuEntry, "open"> {
  /** Missing for a task that isn't shown. */
  open: MenuEntry["open"] | undefined;
}

/**
 * The order of the array is the order in the menu. A new task needs just an entry here, with
 * `open` left undefined for people who may not use it.
 */
function listMenuEntries(props: InventoryToolbarProps): MenuEntry[] {
  const { restaurantMode, canEdit } = props;
  const texts = getInventoryTexts(restaurantMode);
  const trends = { label: "Tendencias del menú", icon: TrendingUp, open: props.onOpenTrends, startsGroup: true };
  // An entry that is dropped takes its `startsGroup` along, so what follows it then joins the
  // group before.
  const entries: Task[] = [
    {
      label: addCount(texts.listGroups, props.componentGroupsCount),
      icon: Boxes,
      open: canEdit ? props.onOpenComponentGroups : undefined,
    },
    { label: texts.countStock, icon: ClipboardCheck, open: props.onOpenInventoryVerification, startsGroup: true },
    { label: texts.movementReport, icon: ScrollText, open: props.onOpenMovementReport },
    {
      label: addCount(texts.hiddenProducts, props.hiddenProductsCount),
      icon: EyeOff,
      open: props.onOpenHiddenProducts,
      startsGroup: true,
    },
    {
      label: texts.importCatalog,
      icon: FileInput,
      open: canEdit ? props.onOpenCatalogImport : undefined,
      startsGroup: true,
    },
    {
      label: "Descargar copia de seguridad",
      icon: Download,
      open: canEdit ? props.onExportBackup : undefined,
      startsGroup: true,
    },
    {
      label: props.isReadingBackup ? "Leyendo copia..." : "Restaurar copia de seguridad",
      icon: ArchiveRestore,
      open: canEdit ? props.onRestoreBackup : undefined,
      isDisabled: props.isReadingBackup,
    },
    ...(restaurantMode ? [trends] : []),
  ];
  // The type predicate tells TypeScript that `open` is present in what remains, which turns each
  // `Task` into a `MenuEntry`.
  return entries.filter((entry): entry is MenuEntry => entry.open !== undefined);
}

/**
 * A count of 3 adds " (3)" to the label, while zero or a missing count leaves the label alone.
 */
const addCount = (label: string, count = 0) => (count > 0 ? `${label} (${count})` : label);

function ToolbarButtons({ isCompact, ...props }: InventoryToolbarProps & { isCompact: boolean }) {
  const { restaurantMode, canEdit } = props;
  const texts = getInventoryTexts(restaurantMode);
  const recipes = { label: "Recetas e insumos", icon: CookingPot, open: props.onOpenComponentGroups };
  const trends = { label: "Tendencias", icon: TrendingUp, open: props.onOpenTrends };
  // A restaurant sees recipes, suppliers and catalog, other stores see suppliers, trends and
  // catalog. Trends aren't lost for a restaurant, because its menu lists them instead.
  const buttons: Task[] = [
    ...(restaurantMode ? [recipes] : []),
    { label: texts.suppliers, icon: Truck, open: props.onOpenSuppliers },
    ...(restaurantMode ? [] : [trends]),
    { label: texts.catalog, icon: Store, open: props.onOpenCatalog },
  ].filter(({ open }) => open);
  // The added column is for the alerts button, which is always drawn and isn't part of the array.
  // Three buttons thus give four equal columns, and the minimum of 0 lets them shrink on a narrow
  // phone.
  const equalColumns = `repeat(${buttons.length + 1}, minmax(0, 1fr))`;
  // The button for creating keeps its word in the compact row, so its column never gets narrower
  // than its content and takes a larger share of the space. It has to exist only when the button
  // does, or an empty column would remain.
  const gridTemplateColumns = canEdit ? `${equalColumns} minmax(max-content, 1.34fr)` : equalColumns;
  // The columns apply to the compact grid alone. There the buttons lose their words, so `title`
  // and `aria-label` carry the name.
  return (
    <div className={isCompact ? "grid gap-2" : "flex gap-2"} style={isCompact ? { gridTemplateColumns } : undefined}>
      {buttons.map(({ label, icon, open }) => (
        <QuorviSecondaryButton key={label} icon={icon} title={label} aria-label={label} onClick={open}>
          {!isCompact && label}
        </QuorviSecondaryButton>
      ))}
      <AlertsButton {...props} isCompact={isCompact} />
      {canEdit && (
        <QuorviPrimaryButton icon={Plus} title={texts.create} aria-label={texts.create} onClick={props.onOpenCreate}>
          {isCompact ? "Nuevo" : texts.create}
        </QuorviPrimaryButton>
      )}
    </div>
  );
}

function AlertsButton({
  restaurantMode,
  inventoryAlertsCount: count,
  inventoryAlertBump,
  onOpenAlerts,
  isCompact,
}: InventoryToolbarProps & { isCompact: boolean }) {
  const texts = getInventoryTexts(restaurantMode);
  // The exclamation marks make these colours win over those that the button brings itself.
  const colours = count > 0 ? "border-warn! text-warn!" : "";
  // The accessible name gets the exact count, even where the badge is cut to "99+": 99 is still
  // written out, 100 is not.
  return (
    <QuorviSecondaryButton
      icon={Bell}
      title={texts.pendingAlerts}
      aria-label={nameWithValues(texts.pendingAlerts, count)}
      onClick={onOpenAlerts}
      className={`relative ${colours} ${inventoryAlertBump ? "motion-safe:animate-bounce" : ""}`}
    >
      {!isCompact && texts.alerts}
      {count > 0 && (
        // Five buttons in a phone's row leave no room for the number inside.
        <span
          className={`rounded-full bg-warn px-1.5 font-bold text-app text-caption tabular-nums ${isCompact ? "absolute -top-2 -right-1.5" : ""}`}
        >
          {count > 99 ? "99+" : count}
        </span>
      )}
    </QuorviSecondaryButton>
  );
}
