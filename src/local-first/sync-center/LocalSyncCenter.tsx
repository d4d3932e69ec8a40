/*
 * Shows one store's sync rows with counters, filters, retries, reports and backup tools.
 * LocalSyncCenter checks the permission and opens the modal, Center counts the rows and lays out
 * the sections, and WaitingItems narrows the rows down and opens one in detail. The rows, the
 * chosen view and the sending flags belong to the parent: a chip or a retry button only calls
 * back, and the screen follows once new props arrive. The state kept here is the offline checklist
 * and the opened row.
 */
import { CircleCheck, RefreshCw } from "lucide-react";
import { type ReactNode, useMemo, useRef, useState } from "react";
import type { LiveUpdateStatus } from "../../core/native/nativeUpdateStates";
import { FilterChip } from "../../ui/controls/FilterChip";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { FoldedSection } from "../../ui/FoldedSection";
import { CardList } from "../../ui/longList/CardList";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../ui/ScreenLoading";
import type { OutboxOperation } from "../outboxTypes";
import { BackupPanel, type BackupPanelState } from "./BackupPanel";
import { CloudRecoverySection, type CloudRecoveryStatus, LiveUpdateSection, UnrecoveredModules } from "./CenterStatus";
import { readOfflineChecklist, toggleOfflineChecklistStep } from "./offlineChecklist";
import type { LocalDataCounts, OfflineReadinessReport } from "./offlineReadiness";
import { type ReportFormat, ReportSection } from "./ReportSection";
import { SyncCenterDetail } from "./SyncCenterDetail";
import { SyncCenterItemCard } from "./SyncCenterItemCard";
import { SyncCounters } from "./SyncCounters";
import {
  filterSyncCenterItems,
  getItemOperation,
  type SyncCenterItem,
  selectRetryableSyncCenterItems,
  summarizeSyncCenterItems,
} from "./syncCenterItems";
import {
  SYNC_CENTER_MODULE_FILTERS,
  SYNC_CENTER_STATUS_FILTERS,
  type SyncCenterStatusFilter,
} from "./syncCenterLabels";
import {
  addRestaurantSearch,
  getModuleLabelForMode,
  SYNC_CENTER_RESTAURANT_TEXTS,
  SYNC_CENTER_STORE_TEXTS,
} from "./syncCenterTexts";
import { buildSyncFailureTechnicalReport, type ReportContext } from "./syncReport";

/** Which rows somebody looks at. */
export interface SyncCenterView {
  status: SyncCenterStatusFilter;
  /**
   * A module's key or "all". Being a plain string, unlike `status`, it gets no help from the type
   * checker against a misspelt key.
   */
  module: string;
  /**
   * findItems trims this only to see whether there is anything to search for; the filter gets it
   * untrimmed.
   */
  search: string;
}

export interface LocalSyncCenterProps {
  onClose: () => void;
  storeId: string;
  items: readonly SyncCenterItem[];
  view: SyncCenterView;
  onChangeView: (view: SyncCenterView) => void;
  isOnline: boolean;
  canManage: boolean;
  restaurantMode: boolean;
  loading: boolean;
  /** Something of the store is on its way: nothing can be sent again meanwhile. */
  syncing: boolean;
  /** The row that is being sent again. */
  retryingId: string;
  onRefresh: () => unknown;
  onRefreshData: () => unknown;
  onRetryItem: (item: SyncCenterItem) => unknown;
  /**
   * Gets neither rows nor a limit. The number on the button comes from a selection made in
   * CenterHeader, so a parent that selects by other rules would send a different number than the
   * button announces.
   */
  onRetryAll: () => unknown;
  onMarkManualReview: (item: SyncCenterItem) => unknown;
  onOpenReversals: () => unknown;
  onCopyText: (text: string, message: string) => unknown;
  /**
   * Called each time a report is built, so a report carries the context of that moment and not of
   * the first render.
   */
  getExportContext: () => ReportContext;
  onExport: (format: ReportFormat) => unknown;
  localDataCounts: LocalDataCounts & { profiles?: number };
  readiness: OfflineReadinessReport;
  /**
   * Spread into BackupPanel ahead of the props that Center sets, so those win where a name occurs
   * in both.
   */
  backups: BackupPanelState;
  cloudSyncRecoveryState: CloudRecoveryStatus;
  /** Only inside the Android shell. */
  nativeLiveUpdateStatus: LiveUpdateStatus | null;
  renderRemedies: (operation: OutboxOperation) => ReactNode;
  /** Stands before the list. */
  children?: ReactNode;
}

/** All that this device holds and the cloud hasn't confirmed, why, and what a person can do about it. */
export default function LocalSyncCenter(props: LocalSyncCenterProps) {
  // The modal is open for as long as this component is mounted. Closing therefore means that the
  // parent, told through onClose, stops rendering it.
  const { storeId, onClose, canManage } = props;
  // The key makes React build Center anew when the store changes. Its checklist is read in a
  // useState initializer, which runs once per mount, so without the key the former store's
  // checklist would stay on screen and be passed on with the new store's id. The opened row is
  // dropped along with it.
  return (
    <QuorviModal isOpen onClose={onClose} title="Sincronizacion local" mobileFull maxWidth="sm:max-w-4xl">
      {canManage ? (
        <Center key={storeId} {...props} />
      ) : (
        <p>Tu perfil no tiene permiso para gestionar la sincronizacion local.</p>
      )}
    </QuorviModal>
  );
}

/**
 * Hands all its props on to the header and the list, and adds the counts by module from the same
 * summary that feeds the counters, so chips and counters start from the same rows.
 */
function Center(props: LocalSyncCenterProps) {
  const { items, storeId, restaurantMode, localDataCounts, backups, readiness, children } = props;
  const texts = restaurantMode ? SYNC_CENTER_RESTAURANT_TEXTS : SYNC_CENTER_STORE_TEXTS;
  // Read on the first render only. From then on this state leads: a ticked step passes the current
  // checklist to toggleOfflineChecklistStep and keeps what comes back.
  const [checklist, setChecklist] = useState(() => readOfflineChecklist(storeId));
  // Typing a search changes `view` in the parent and renders this again; the memo spares a recount
  // as long as the same array of items is passed.
  const summary = useMemo(() => summarizeSyncCenterItems(items), [items]);
  // "Bloqueados" adds conflicts to blocked rows, so 2 blocked and 1 in conflict read 3. The line
  // saying that all is synced waits for `loading` to end, because a list that hasn't been read yet
  // also has nothing active in it.
  return (
    <div className="flex flex-col gap-4">
      <CenterHeader {...props} />
      <FoldedSection title="Respaldo, recuperación y reportes" status={`${readiness.score}% listo`}>
        <CloudRecoverySection
          texts={texts}
          localDataCounts={localDataCounts}
          state={props.cloudSyncRecoveryState}
          onRefreshData={props.onRefreshData}
          backupCount={backups.backupStatus?.backupCount ?? 0}
        />
        {props.nativeLiveUpdateStatus && <LiveUpdateSection status={props.nativeLiveUpdateStatus} />}
        <BackupPanel
          {...backups}
          report={readiness}
          checklist={checklist}
          localDataCounts={localDataCounts}
          texts={texts}
          isRestaurant={restaurantMode}
          onToggleStep={(stepId) => setChecklist(toggleOfflineChecklistStep(storeId, checklist, stepId))}
        />
        <ReportSection onExport={props.onExport} />
      </FoldedSection>
      <SyncCounters
        counters={[
          ["Activos", summary.active],
          ["Pendientes", summary.pending],
          ["Fallidos", summary.failed],
          ["Revision", summary.manualReview],
          ["Bloqueados", summary.blocked + summary.conflicts],
          ["Recientes", summary.synced],
        ]}
      />
      {summary.active === 0 && !props.loading && (
        <p className="flex items-center gap-2 text-good">
          <CircleCheck size={18} aria-hidden />
          Todo está sincronizado.
        </p>
      )}
      {children}
      <WaitingItems {...props} countByModule={summary.byModule} />
    </div>
  );
}

/**
 * Upper limit for the rows that the button for sending all again counts.
 */
const MOST_RETRIED = 50;

function CenterHeader({
  items,
  isOnline,
  loading,
  syncing,
  onRefresh,
  onRetryAll,
  onRefreshData,
  cloudSyncRecoveryState,
}: LocalSyncCenterProps) {
  // Only the length matters: 3 rows give "Reintentar 3", 2,000 give "Reintentar 50", and none
  // gives the bare word on a disabled button. Without a network the button is disabled whatever
  // the count.
  const retryable = selectRetryableSyncCenterItems(items, { isOnline, maxItems: MOST_RETRIED }).length;
  // Each button follows its own flag: `loading` for reading the panel, `syncing` for sending, and
  // `running` for fetching data from the cloud. One being busy doesn't show on the others.
  return (
    <header className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold">Todo queda guardado en este dispositivo</h3>
        {/* On a phone the first row that waits has to be in sight. */}
        <p className="text-muted max-sm:hidden">
          Revisa datos pendientes, recupera informacion local y sincroniza solo cuando tu perfil lo solicite.
        </p>
      </div>
      {!isOnline && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          Sin conexion. Tus datos siguen guardados en este dispositivo.
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <QuorviSecondaryButton icon={RefreshCw} loading={loading} onClick={onRefresh}>
          Actualizar panel
        </QuorviSecondaryButton>
        <QuorviSecondaryButton disabled={!isOnline || retryable === 0} loading={syncing} onClick={onRetryAll}>
          {retryable > 0 ? `Reintentar ${retryable}` : "Reintentar"}
        </QuorviSecondaryButton>
        <QuorviSecondaryButton loading={cloudSyncRecoveryState.running} onClick={onRefreshData}>
          Actualizar datos
        </QuorviSecondaryButton>
      </div>
      <UnrecoveredModules {...cloudSyncRecoveryState} />
    </header>
  );
}

interface WaitingItemsProps extends LocalSyncCenterProps {
  /**
   * Keyed by the same values as the module filters. A key may be missing, which reads as no count.
   */
  countByModule: Record<string, number>;
}

/**
 * Holds the search, both rows of chips, the list and the detail. The filters live in the parent's
 * `view`, so they outlast this component; the opened row doesn't.
 */
function WaitingItems({ countByModule, ...props }: WaitingItemsProps) {
  const { items, isOnline, loading, syncing, restaurantMode, retryingId, onCopyText, getExportContext } = props;
  const texts = restaurantMode ? SYNC_CENTER_RESTAURANT_TEXTS : SYNC_CENTER_STORE_TEXTS;
  const { view, onChangeView } = props;
  // The whole row is kept and not just its id, so the detail still has something to show after the
  // row has left `items`.
  const [selected, setSelected] = useState<SyncCenterItem | null>(null);
  const searchBox = useRef<HTMLInputElement>(null);
  // Opening or closing a detail renders this again but leaves the three inputs alone, so a long
  // list isn't filtered anew for it.
  const shown = useMemo(() => findItems(items, view, restaurantMode), [items, view, restaurantMode]);
  // For a copy this runs on the click; for an open detail it runs at each render, so the report
  // shown there keeps up with the context.
  const buildReport = (item: SyncCenterItem) => buildSyncFailureTechnicalReport(item, getExportContext());
  // Cards and detail get the same three callbacks, so an action does the same from either place.
  const actions = {
    onRetryItem: props.onRetryItem,
    onMarkManualReview: props.onMarkManualReview,
    onCopyReport: (item: SyncCenterItem) =>
      onCopyText(JSON.stringify(buildReport(item), null, 2), "Reporte técnico copiado"),
  };
  // An attempt notes what it found about an edit of a product: the detail shows that at once.
  const isInventory = selected?.module === "inventory";
  // An inventory row is looked up by id in `items` and not in `shown`, so a filter can't cut it
  // off from its newer version. If it has gone from there, `||` falls back to the row as it was
  // opened. Rows of other modules skip the lookup and stay as opened. With nothing selected the
  // result is null and no detail is drawn.
  const detailed = (isInventory && items.find(({ id }) => id === selected.id)) || selected;

  // The search and both rows of chips each send a complete view. Spreading the current one keeps
  // the other two fields, so choosing a status leaves the module and the search as they were.
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <SearchInput
          ref={searchBox}
          label="Buscar pendientes"
          value={view.search}
          onSearch={(search) => onChangeView({ ...view, search })}
          placeholder={texts.search}
          boxClassName="min-w-0 flex-1 basis-60"
          className={`${FIELD_STYLE} pr-11 pl-10`}
        />
        <QuorviSecondaryButton onClick={props.onOpenReversals}>Ver solo reversos</QuorviSecondaryButton>
      </div>
      <FilterRow
        label="Estado"
        options={SYNC_CENTER_STATUS_FILTERS}
        value={view.status}
        onChoose={(status) => onChangeView({ ...view, status })}
      />
      <FilterRow
        label="Modulo"
        options={SYNC_CENTER_MODULE_FILTERS.map(({ value, label }) => {
          // The count comes from the summary over all rows, so it doesn't shrink while a filter is
          // on. A count of 4 puts 4 behind the name; 0 or a missing count leaves the name alone.
          // "all" isn't a module, so it keeps its own label in both modes.
          const name = value === "all" ? label : getModuleLabelForMode(value, restaurantMode);
          return { value, label: countByModule[value] ? `${name} ${countByModule[value]}` : name };
        })}
        value={view.module}
        onChoose={(module) => onChangeView({ ...view, module })}
      />
      {loading && <ScreenLoading label="Cargando pendientes locales..." />}
      {!loading && shown.length === 0 && (
        <EmptyPlace title="No hay pendientes en esta vista." text="Prueba con otro filtro, u otra búsqueda." />
      )}
      {!loading && shown.length > 0 && (
        <CardList items={shown} readKey={({ id }) => id}>
          {(item) => {
            // A row may have no outbox operation behind it. The `&&` below then skips
            // renderRemedies, which needs one. Note the two flags beside it: isSending is the same
            // for all cards, while isRetrying marks the one whose id matches.
            const operation = getItemOperation(item);
            return (
              <SyncCenterItemCard
                {...{ item, isOnline, isSending: syncing, ...actions, onSelect: setSelected }}
                isRestaurant={restaurantMode}
                stockRiskLabel={texts.stockRisk}
                isRetrying={item.id === retryingId}
                remedies={operation && props.renderRemedies(operation)}
              />
            );
          }}
        </CardList>
      )}
      {detailed && (
        <SyncCenterDetail
          {...{ item: detailed, isOnline, isSending: syncing, ...actions, isRestaurant: restaurantMode }}
          report={buildReport(detailed)}
          isRetrying={detailed.id === retryingId}
          onClose={() => setSelected(null)}
        />
      )}
    </>
  );
}

/**
 * `Value` ties the options to the callback, so the status chips hand back a status that fits
 * `view.status` and not just any string.
 */
interface FilterRowProps<Value extends string> {
  label: string;
  options: readonly { value: Value; label: string }[];
  value: Value;
  onChoose: (value: Value) => void;
}

/**
 * Works like a set of radio buttons: pressing the chosen chip reports the same value again and
 * doesn't switch it off.
 */
function FilterRow<Value extends string>({ label, options, value, onChoose }: FilterRowProps<Value>) {
  return (
    <fieldset aria-label={label} className="flex min-w-0 gap-2 overflow-x-auto sm:flex-wrap">
      {options.map((option) => (
        <FilterChip key={option.value} aria-pressed={option.value === value} onClick={() => onChoose(option.value)}>
          {option.label}
        </FilterChip>
      ))}
    </fieldset>
  );
}

/** A restaurant's rows are searched with more words than they show. */
export function findItems(
  items: readonly SyncCenterItem[],
  view: SyncCenterView,
  isRestaurant: boolean,
): SyncCenterItem[] {
  // A store, or a search of nothing but spaces, needs no added words and goes straight to the
  // filter.
  if (!isRestaurant || !view.search.trim()) return filterSyncCenterItems(items, view);
  // The added words go into copies, each leading back to its original. The caller's rows stay
  // unchanged, and the cards get the same objects as without a search.
  const searched = new Map(items.map((item) => [{ ...item, searchText: addRestaurantSearch(item) }, item]));
  // The way back is by object identity, so filterSyncCenterItems has to return the very objects it
  // was given. Were it to return copies, none would be found in the Map, and `?? []` would drop
  // each row without an error. The order is the one the filter gives.
  return filterSyncCenterItems([...searched.keys()], view).flatMap((item) => searched.get(item) ?? []);
}
