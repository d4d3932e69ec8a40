import { ArrowLeft } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import type { FeedSummary } from "../../catalog/feeds/feedSelection";
import { useFeedRows } from "../../catalog/feeds/useFeedRows";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { StoreRow } from "../../core/rules/storeRow";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { FoldedBlock } from "../../store-settings/FoldedBlock";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { ShowNotification } from "../../ui/feedback/notification";
import { channelFeeds, describeSalesChannelStatus } from "./channelFeeds";
import { FeedDetail } from "./FeedDetail";
import { SalesChannelCard } from "./SalesChannelCard";
import { type FeedChannelId, isFeedChannel, type SalesChannel, type SalesChannelId } from "./salesChannels";

type FeedSummaries = Readonly<Record<FeedChannelId, FeedSummary>>;

interface SalesChannelsPanelProps {
  channels: readonly SalesChannel[];
  /** The channel that is shown. Missing for the list of all channels. */
  openChannel?: SalesChannel;
  onSelectChannel: (id: string) => void;
  onBackToOverview: () => void;
  /** Opens the feeds in the catalog's settings. Missing for people who may not change them. */
  onOpenCatalogFeeds?: (id: string) => void;
  /** The saved store, because the networks don't know unsaved settings. */
  store: StoreRecord;
  products: readonly InventoryProduct[];
  /**
   * False until this device has read the products. An empty list could otherwise be exported, and a file without
   * products would remove the store from its networks.
   */
  areProductsKnown: boolean;
  sales: readonly StoreRow[];
  showNotification: ShowNotification;
  mercadoLibrePanel: ReactNode;
}

/**
 * Sales only affect the order of a feed's file. An empty list is used here, so that a new sale doesn't count all
 * products again.
 */
const NO_SALES: readonly StoreRow[] = [];

/** Shows where the store's products are sold besides its own counter and catalog. */
export function SalesChannelsPanel(props: SalesChannelsPanelProps) {
  const { openChannel, onBackToOverview, store, products, areProductsKnown } = props;
  const goods = useMemo(() => ({ products, sales: NO_SALES }), [products]);
  const rows = useFeedRows({ store, goods }, areProductsKnown && openChannel?.id !== "mercadolibre");
  const summaries = useMemo<FeedSummaries | undefined>(
    () =>
      rows && {
        meta: channelFeeds.meta.summarize(rows),
        "google-merchant": channelFeeds["google-merchant"].summarize(rows),
      },
    [rows],
  );
  useBackLayer({
    id: "admin:marketplaces:channel",
    label: openChannel?.name ?? "Canal de venta",
    priority: 910,
    isOpen: openChannel !== undefined,
    close: onBackToOverview,
  });
  if (!openChannel) return <Overview {...props} summaries={summaries} />;
  return (
    <>
      <QuorviSecondaryButton icon={ArrowLeft} onClick={onBackToOverview} className="self-start">
        Todos los canales
      </QuorviSecondaryButton>
      {isFeedChannel(openChannel.id) ? (
        <FeedDetail
          {...props}
          key={openChannel.id}
          channel={openChannel}
          feed={channelFeeds[openChannel.id]}
          rows={rows}
          summary={summaries?.[openChannel.id]}
        />
      ) : (
        props.mercadoLibrePanel
      )}
    </>
  );
}

const PRIMARY_CHANNELS: readonly SalesChannelId[] = ["mercadolibre", "meta", "google-merchant"];

interface OverviewProps extends SalesChannelsPanelProps {
  summaries: FeedSummaries | undefined;
}

function Overview({ channels, onSelectChannel, store, summaries }: OverviewProps) {
  const [isPlannedOpen, setPlannedOpen] = useState(false);
  const isPrimary = ({ id }: SalesChannel) => PRIMARY_CHANNELS.includes(id);
  const planned = channels.filter((channel) => !isPrimary(channel));
  return (
    <>
      <header className="rounded-card bg-surface-2 p-4">
        <h3 className="font-semibold">Todos tus canales desde un solo lugar</h3>
        <p className="text-muted text-small">
          Revisa disponibilidad, publicacion e incidencias sin mezclar los canales operativos con integraciones futuras.
        </p>
      </header>
      <section aria-labelledby="active-channels" className="flex flex-col gap-3">
        <h3 id="active-channels" className="font-semibold">
          Activos y disponibles
        </h3>
        <ul className={GRID}>
          {channels.filter(isPrimary).map((channel) => (
            <SalesChannelCard
              key={channel.id}
              channel={channel}
              status={describeSalesChannelStatus(
                channel,
                store,
                isFeedChannel(channel.id) ? summaries?.[channel.id] : undefined,
              )}
              onOpen={() => onSelectChannel(channel.id)}
            />
          ))}
        </ul>
      </section>
      <FoldedBlock
        title="Proximamente"
        text={`${planned.length} integraciones conservadas fuera de la operacion diaria`}
        isOpen={isPlannedOpen}
        onToggle={() => setPlannedOpen(!isPlannedOpen)}
      >
        <ul className={GRID}>
          {planned.map((channel) => (
            <SalesChannelCard key={channel.id} channel={channel} />
          ))}
        </ul>
      </FoldedBlock>
    </>
  );
}

const GRID = "grid gap-3 sm:grid-cols-2 lg:grid-cols-3";
