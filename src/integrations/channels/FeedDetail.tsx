/*
 * Renders the page of one feed channel: publication notice, counts, feed address and the actions
 * on them. The counts and the list of omitted products both come from rows that the panel has
 * already built, so they describe the same products. Downloading takes a second path: a feed
 * sorted by sales gets its rows built again, this time with the sales, while another feed writes
 * the rows at hand. Until the rows exist, placeholders stand in for the counts, and the buttons
 * for the download and the list stay disabled.
 */
import { CircleCheck, Download, ExternalLink, ListX, Settings, TriangleAlert } from "lucide-react";
import { useMemo, useState } from "react";
import { withOwnLinks } from "../../catalog/buyerLinks";
import { saveCsvFile } from "../../catalog/feeds/feedFiles";
import { buildCatalogFeedBaseRows } from "../../catalog/feeds/feedProducts";
import type { FeedBaseRow } from "../../catalog/feeds/feedRows";
import type { FeedSummary } from "../../catalog/feeds/feedSelection";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { StoreRow } from "../../core/rules/storeRow";
import { finishInSlices } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { CopyButton } from "../../ui/controls/CopyButton";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { ShowNotification } from "../../ui/feedback/notification";
import { openWithoutReferrer } from "../../ui/openInNewWindow";
import { Tiles } from "../../ui/Tiles";
import { type ChannelFeed, formatFeedPublishedAt, getPublicationTime } from "./channelFeeds";
import { OmittedProductsDialog } from "./OmittedProductsDialog";
import type { SalesChannel } from "./salesChannels";

interface FeedDetailProps {
  channel: SalesChannel;
  feed: ChannelFeed;
  store: StoreRecord;
  /**
   * Read here only to build the file of a feed that is sorted by sales; the figures on screen come
   * from `rows`.
   */
  products: readonly InventoryProduct[];
  /**
   * The panel builds `rows` without sales, so these reach nothing but the order of the downloaded
   * file.
   */
  sales: readonly StoreRow[];
  /** The rows of the feed. Undefined until the products are counted. */
  rows: readonly FeedBaseRow[] | undefined;
  /**
   * The panel derives it from the same `rows`, so both are undefined at the same time.
   */
  summary: FeedSummary | undefined;
  /**
   * Called with the channel's id. Without it the settings button is left out, not disabled.
   */
  onOpenCatalogFeeds?: (id: string) => void;
  showNotification: ShowNotification;
}

/** Shown in place of a figure until it is known. */
const UNCOUNTED = "…";

/** Shows which of the store's products a network fetches, and from which address. */
export function FeedDetail({ channel, feed, store, rows, summary, ...props }: FeedDetailProps) {
  const { products, sales, onOpenCatalogFeeds, showNotification } = props;
  // The panel keys this component by channel, so going to another channel starts with the list
  // closed.
  const [isListOpen, setListOpen] = useState(false);
  // The excluded products are worked out only while the dialog is open. If the rows change
  // meanwhile, the list follows them.
  const omitted = useMemo(() => (rows && isListOpen ? feed.listExcluded(rows) : []), [rows, isListOpen, feed]);
  const address = feed.getAddress(store.id);
  // The button is disabled without `rows`, so the empty fallback below serves the type and doesn't
  // lead to a file without products.
  const download = async () => {
    const source = { store: withOwnLinks(store), ownerUid: getAccountDataOwner(), products, sales };
    // Meta's feed is sorted by sales and is built anew from `products` and `sales`; Google
    // Merchant's isn't, so its file uses the very rows that were counted.
    const ranked = feed.isSortedBySales ? await finishInSlices(buildCatalogFeedBaseRows(source)) : (rows ?? []);
    // A save that rejects becomes false, so it ends in the same notice as one that reports false.
    const isSaved = await saveCsvFile(`catalogo-${channel.id}.csv`, feed.buildCsv(ranked)).catch(() => false);
    if (!isSaved) showNotification("No se pudo guardar el archivo. Intenta de nuevo.", "error");
  };
  return (
    <>
      <p className="text-muted">{channel.description}</p>
      <PublicationNotice store={store} />
      <Tiles
        areShort
        tiles={[
          ["Evaluados", summary?.totalProducts ?? UNCOUNTED],
          [
            "Listos",
            <span key="ready" className="text-good">
              {summary?.publishableProducts ?? UNCOUNTED}
            </span>,
          ],
          [
            "Revisar",
            <span key="skipped" className="text-warn">
              {summary?.skippedProducts ?? UNCOUNTED}
            </span>,
          ],
        ]}
      />
      <p className="wrap-anywhere rounded-control bg-surface-2 p-3 font-mono text-small">{address}</p>
      <div className="grid gap-2 sm:grid-cols-2">
        <CopyButton text={address} copiedLabel="URL copiada">
          Copiar URL
        </CopyButton>
        <QuorviSecondaryButton icon={ExternalLink} onClick={() => openWithoutReferrer(address)}>
          Probar URL
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Download} disabled={!rows} onClick={download}>
          Descargar CSV
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={ListX} disabled={!rows} onClick={() => setListOpen(true)}>
          {`Ver omitidos (${summary?.skippedProducts ?? UNCOUNTED})`}
        </QuorviSecondaryButton>
      </div>
      {onOpenCatalogFeeds && (
        <QuorviSecondaryButton icon={Settings} onClick={() => onOpenCatalogFeeds(channel.id)} className="w-full">
          {`Abrir configuracion de ${feed.label}`}
        </QuorviSecondaryButton>
      )}
      {isListOpen && <OmittedProductsDialog label={feed.label} products={omitted} onClose={() => setListOpen(false)} />}
    </>
  );
}

function PublicationNotice({ store }: { store: StoreRecord }) {
  const publishedAt = getPublicationTime(store);
  // Both conditions are needed: a store that published once and then switched its catalog off
  // still has a time, but must get the warning.
  const isPublished = Boolean(store.catalogEnabled && publishedAt);
  const Icon = isPublished ? CircleCheck : TriangleAlert;
  return (
    <p
      className={`flex gap-2 rounded-control p-3 ${isPublished ? "bg-good-ground text-good" : "bg-warn-ground text-warn"}`}
    >
      <Icon size={18} aria-hidden className="shrink-0" />
      {isPublished
        ? `Feed publicado por ultima vez ${formatFeedPublishedAt(publishedAt)}.`
        : "Publica el catalogo para que la URL entregue la version mas reciente."}
    </p>
  );
}
