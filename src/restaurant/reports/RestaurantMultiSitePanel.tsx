/*
 * Compares the restaurants of one account for a chosen period and lets somebody switch to another
 * of them. The report head hands the period to onRefresh, and the caller brings the result back as
 * the summary prop. The totals over all sites come first, then a card for each site, then a note
 * on whether the summary covers everything. Opening a site is also left to the caller: a card only
 * passes its site up through onOpenSite.
 */
import type { StoreRecord } from "../../core/rules/accountRecords";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { countOrders } from "../../sales/records/orderCount";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { FoldedSection } from "../../ui/FoldedSection";
import { Tiles } from "../../ui/Tiles";
import { ReportHead } from "./ReportHead";
import type { RestaurantMultiSiteSummary, SiteSummary } from "./restaurantSummaries";

interface RestaurantMultiSitePanelProps {
  allowed: boolean;
  /** The account's restaurants. */
  availableSites: readonly StoreRecord[];
  /**
   * Compared with the id of each site in the summary. The match gets the stronger border and the
   * badge "Sede actual", and no button to switch; if none matches, every card offers the switch.
   */
  currentStoreId: string;
  /**
   * Undefined before the first comparison, when a hint is shown instead of tiles and cards.
   */
  summary: RestaurantMultiSiteSummary | undefined;
  loading: boolean;
  /**
   * Gets the period that is selected when the button is pressed. Choosing another period doesn't
   * call it.
   */
  onRefresh: (days: number) => void;
  /**
   * Asks only for the id, so a caller can't come to depend on the figures of the summary when it
   * switches.
   */
  onOpenSite: (site: Pick<SiteSummary, "id">) => void;
}

/** An account's restaurants side by side, each with its own work. */
export function RestaurantMultiSitePanel(props: RestaurantMultiSitePanelProps) {
  const { allowed, availableSites, currentStoreId, summary, loading, onRefresh, onOpenSite } = props;
  // One restaurant has nothing to be compared with. The count is of the account's sites, not of
  // those in the summary, so it holds before anything was read.
  if (!allowed || availableSites.length < 2) return null;
  // The text for when nothing is loading. "Actualizar" alone doesn't say what it updates, which is
  // why the head also gets a longer name for the button.
  const readButton = summary ? "Actualizar" : "Comparar sedes";
  return (
    <FoldedSection
      title="Vista multi-sede"
      text="Comparación privada sin mezclar la operación de cada sede"
      status="Ver detalle"
      marks={{ "data-quorvi-restaurant-multisite": "true" }}
    >
      <ReportHead
        periodLabel="Periodo de comparación"
        button={loading ? "Comparando…" : readButton}
        buttonName={summary ? "Actualizar comparación de sedes" : "Comparar sedes"}
        loading={loading}
        onRead={onRefresh}
      />
      {summary ? (
        <>
          <Tiles
            tiles={[
              ["Sedes", summary.coverage.restaurantSiteCount],
              ["Valor de pedidos", formatMoney(summary.totals.grossRevenue)],
              ["Pedidos activos", summary.totals.activeOrderCount],
              ["Ticket promedio", formatMoney(summary.totals.averageTicket)],
            ]}
          />
          <ul className="grid gap-3 sm:grid-cols-2">
            {summary.sites.map((site) => (
              <SiteCard key={site.id} site={site} isCurrent={site.id === currentStoreId} onOpen={onOpenSite} />
            ))}
          </ul>
          {summary.coverage.truncated ? (
            <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
              Cobertura parcial: se alcanzó un límite seguro de sedes o pedidos. Usa Finanzas para el cierre definitivo.
            </p>
          ) : (
            <p className="text-muted text-small">
              Todas las sedes detectadas entraron en este resumen manual. Cada operación continúa aislada por sede.
            </p>
          )}
        </>
      ) : (
        <p className="text-muted">
          Pulsa Comparar para consultar un resumen acotado de las sedes del restaurante en esta cuenta.
        </p>
      )}
    </FoldedSection>
  );
}

interface SiteCardProps {
  site: SiteSummary;
  isCurrent: boolean;
  /**
   * Borrowed from the panel's props, so that both signatures change together.
   */
  onOpen: RestaurantMultiSitePanelProps["onOpenSite"];
}

function SiteCard({ site, isCurrent, onOpen }: SiteCardProps) {
  // The number of active orders lies on the site itself, beside its totals, whereas in the summary
  // for all sites it is one of the totals.
  const { name, totals, activeOrderCount, profitability } = site;
  return (
    <li className={`flex flex-col gap-3 rounded-card border p-4 ${isCurrent ? "border-ink" : "border-line"}`}>
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="font-semibold text-input">{name}</h3>
          <p className="text-muted text-small">
            {countOrders(totals.orderCount)} · {activeOrderCount} {activeOrderCount === 1 ? "activo" : "activos"}
          </p>
        </div>
        <QuorviStatusBadge tone={isCurrent ? "info" : "neutral"} label={isCurrent ? "Sede actual" : "Otra sede"} />
      </div>
      <dl className="grid grid-cols-2 gap-2 tabular-nums">
        <div>
          <dt className="text-muted text-small">Valor de pedidos</dt>
          <dd className="font-medium">{formatMoney(totals.grossRevenue)}</dd>
        </div>
        <div>
          <dt className="text-muted text-small">Margen estimado</dt>
          <dd className="font-medium">{formatPercent(profitability.marginPercent)}</dd>
        </div>
      </dl>
      {!isCurrent && (
        <QuorviSecondaryButton aria-label={`Cambiar a la sede ${name}`} onClick={() => onOpen(site)}>
          Cambiar a esta sede
        </QuorviSecondaryButton>
      )}
    </li>
  );
}
