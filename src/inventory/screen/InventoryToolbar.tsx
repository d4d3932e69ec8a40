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
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ActionsMenu } from "../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { useIsNarrowerThan } from "../../ui/useIsNarrowerThan";
import { InventorySearchBox } from "./InventorySearchBox";
import { getInventoryTexts } from "./inventoryTexts";

/** What can be opened from here. What isn't given has no button. */
export interface InventoryTasks {
  onOpenSuppliers?: () => void;
  onOpenTrends?: () => void;
  onOpenCatalog?: () => void;
  onOpenInventoryVerification?: () => void;
  onOpenMovementReport?: () => void;
  onOpenHiddenProducts?: () => void;
  hiddenProductsCount?: number;
  onOpenCatalogImport?: () => void;
  onExportBackup?: () => void;
  onRestoreBackup?: () => void;
  isReadingBackup?: boolean;
}

interface InventoryToolbarProps extends InventoryTasks {
  restaurantMode: boolean;
  canEdit: boolean;
  searchTerm: string;
  setSearchTerm: (searchTerm: string) => void;
  inventoryAlertsCount: number;
  /** There are new ones. */
  inventoryAlertBump: boolean;
  componentGroupsCount: number;
  onOpenAlerts: () => void;
  onOpenComponentGroups: () => void;
  onOpenCreate: () => void;
}

const WIDE_PX = 1_120;

/** By its own width: buttons with words, or with icons, which a phone has on a line of their own. */
export function InventoryToolbar(props: InventoryToolbarProps) {
  const { restaurantMode, searchTerm, setSearchTerm } = props;
  const bar = useRef<HTMLElement>(null);
  const isCompact = useIsNarrowerThan(WIDE_PX, bar);
  const texts = getInventoryTexts(restaurantMode);
  const TitleIcon = restaurantMode ? UtensilsCrossed : Package;
  return (
    <header
      ref={bar}
      data-quorvi-inventory-toolbar-layout={isCompact ? "compact" : "wide"}
      className={`flex gap-2 px-4 py-3 ${isCompact ? "flex-wrap" : ""}`}
    >
      <div className="flex min-w-0 grow-100 basis-80 items-center gap-2">
        {/* Beside an open search on a phone there is no room for the word: it wraps out of sight, and the icon stays. */}
        <div className="flex h-[1lh] min-w-0 flex-1 flex-wrap items-center gap-x-2 overflow-hidden text-title">
          <TitleIcon size={21} strokeWidth={1.8} aria-hidden className="h-[1lh] shrink-0 text-muted" />
          <h1 className="whitespace-nowrap font-semibold">{texts.title}</h1>
        </div>
        <InventorySearchBox
          label={texts.search}
          placeholder={texts.searchPlaceholder}
          searchTerm={searchTerm}
          setSearchTerm={setSearchTerm}
          openWidth={isCompact ? "w-[min(14rem,48vw)]" : "w-64"}
        />
        <ActionsMenu id="inventory:actions-menu" label={texts.moreActions} entries={listMenuEntries(props)} />
      </div>
      <ToolbarButtons {...props} isCompact={isCompact} />
    </header>
  );
}

interface Task extends Omit<MenuEntry, "open"> {
  /** Without it the task isn't shown. */
  open: MenuEntry["open"] | undefined;
}

function listMenuEntries(props: InventoryToolbarProps): MenuEntry[] {
  const { restaurantMode, canEdit } = props;
  const texts = getInventoryTexts(restaurantMode);
  const trends = { label: "Tendencias del menú", icon: TrendingUp, open: props.onOpenTrends, startsGroup: true };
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
  return entries.filter((entry): entry is MenuEntry => entry.open !== undefined);
}

const addCount = (label: string, count = 0) => (count > 0 ? `${label} (${count})` : label);

function ToolbarButtons({ isCompact, ...props }: InventoryToolbarProps & { isCompact: boolean }) {
  const { restaurantMode, canEdit } = props;
  const texts = getInventoryTexts(restaurantMode);
  const recipes = { label: "Recetas e insumos", icon: CookingPot, open: props.onOpenComponentGroups };
  const trends = { label: "Tendencias", icon: TrendingUp, open: props.onOpenTrends };
  const buttons: Task[] = [
    ...(restaurantMode ? [recipes] : []),
    { label: texts.suppliers, icon: Truck, open: props.onOpenSuppliers },
    ...(restaurantMode ? [] : [trends]),
    { label: texts.catalog, icon: Store, open: props.onOpenCatalog },
  ].filter(({ open }) => open);
  const equalColumns = `repeat(${buttons.length + 1}, minmax(2.35rem, 1fr))`;
  const gridTemplateColumns = canEdit ? `${equalColumns} minmax(5.75rem, 1.34fr)` : equalColumns;
  return (
    <div
      className={isCompact ? "grid grow basis-80 gap-2" : "flex gap-2"}
      style={isCompact ? { gridTemplateColumns } : undefined}
    >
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
  const colours = count > 0 ? "border-warn! text-warn!" : "";
  return (
    <QuorviSecondaryButton
      icon={Bell}
      title={texts.pendingAlerts}
      aria-label={count > 0 ? `${texts.pendingAlerts}: ${count}` : texts.pendingAlerts}
      onClick={onOpenAlerts}
      className={`relative ${colours} ${inventoryAlertBump ? "motion-safe:animate-bounce" : ""}`}
    >
      {!isCompact && texts.alerts}
      {count > 0 && (
        // Five buttons in a phone's row leave no room inside.
        <span
          className={`rounded-full bg-warn px-1.5 font-bold text-app text-caption tabular-nums ${isCompact ? "absolute -top-2 -right-1.5" : ""}`}
        >
          {count > 99 ? "99+" : count}
        </span>
      )}
    </QuorviSecondaryButton>
  );
}
