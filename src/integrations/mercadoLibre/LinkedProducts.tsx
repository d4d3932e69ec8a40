/*
 * Shows a row for each linked product, with its stock on both sides, a badge for the state of the
 * stock, and buttons to equalize or unlink. The rows keep no state: names, permissions and the key
 * of the running action come from the shared channel. Pressing a button hands the work back to
 * that channel, and syncProduct then words the result.
 */
import { ExternalLink, RefreshCw, Unlink } from "lucide-react";
import { formatCount } from "../../catalog/metrics/numbers";
import type { MercadoLibrePublicationLink } from "../../core/backend/mercadoLibreRecords";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../ui/controls/statusTones";
import { CardList } from "../../ui/longList/CardList";
import type { MercadoLibreChannel } from "./useMercadoLibreChannel";

interface LinkedProductsProps {
  channel: MercadoLibreChannel;
  publications: readonly MercadoLibrePublicationLink[];
}

/** Lists the products that are also sold on the marketplace, with the units that each side counts. */
export function LinkedProducts({ channel, publications }: LinkedProductsProps) {
  return (
    <section aria-label="Productos vinculados" className="flex flex-col gap-1">
      <h4 className="font-semibold">Productos vinculados</h4>
      <CardList items={publications} readKey={({ id }) => id} countColumns={() => 1} gapPx={0} hasMoreBelow>
        {(link) => <LinkedProduct channel={channel} link={link} />}
      </CardList>
    </section>
  );
}

/**
 * Stands for a missing state and for one that isn't in the table below, so an unknown value shows
 * as a problem and not as success.
 */
const PENDING: [label: string, tone: StatusTone] = ["Pendiente", "danger"];
/**
 * Partial makes a lookup possibly undefined in the types, so the compiler insists on the fallback
 * to PENDING.
 */
const STOCK_STATES: Partial<Record<string, [label: string, tone: StatusTone]>> = {
  synced: ["Sincronizado", "success"],
  divergent: ["Diferente", "warning"],
  blocked: ["Bloqueado", "danger"],
};

function LinkedProduct({ channel, link }: { channel: MercadoLibreChannel; link: MercadoLibrePublicationLink }) {
  // One busyKey is shared by all rows. It contains the product's id, so just the button that was
  // pressed shows that it is loading.
  const { productNames, canChange, busyKey, unlinkProduct } = channel;
  const { productId, itemId, permalink, fullStockQuantity, sellerManagedStockQuantity } = link;
  // A product without an entry in productNames is shown by its item number, as in "MCO2". The row
  // stays, so the product can still be unlinked.
  const name = productNames.get(productId) ?? itemId;
  const [stateLabel, tone] = STOCK_STATES[link.stockSyncStatus] ?? PENDING;
  // A count that the marketplace hasn't given reads "Sin confirmar", because "0" would claim that
  // nothing is left there. With 1200 wanted and null observed, the line is "Quorvi 1.200 - Mercado
  // Libre Sin confirmar".
  const counts = `Quorvi ${writeUnits(link.desiredStockQuantity)} - Mercado Libre ${writeUnits(link.observedStockQuantity, "Sin confirmar")}`;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 border-line border-b py-3">
      <div className="min-w-0 flex-1 basis-56">
        <p className="wrap-anywhere font-medium">{name}</p>
        <a
          href={permalink}
          target="_blank"
          rel="noopener noreferrer"
          className="inline-flex items-center gap-1 text-muted text-small underline"
        >
          {itemId}
          <ExternalLink size={14} aria-hidden />
        </a>
        <p className="text-small tabular-nums">{counts}</p>
        {fullStockQuantity > 0 && (
          <p className="text-muted text-small tabular-nums">
            {`Full ${writeUnits(fullStockQuantity)} - Local ${writeUnits(sellerManagedStockQuantity, "No editable")}`}
          </p>
        )}
      </div>
      <div className="flex grow items-center gap-2 sm:grow-0">
        <QuorviStatusBadge tone={tone} className="mr-auto sm:mr-1">
          {stateLabel}
        </QuorviStatusBadge>
        <QuorviSecondaryButton
          icon={RefreshCw}
          title="Igualar stock"
          aria-label={`Igualar stock de ${name}`}
          disabled={!canChange}
          loading={busyKey === `sync-${productId}`}
          onClick={() => syncProduct(channel, productId)}
          className="px-3"
        />
        <QuorviSecondaryButton
          icon={Unlink}
          title="Desvincular"
          aria-label={`Desvincular ${name}`}
          disabled={!canChange}
          loading={busyKey === `unlink-${productId}`}
          onClick={() => unlinkProduct(productId)}
          className="px-3"
        />
      </div>
    </div>
  );
}

/**
 * Testing the type and not the truth of the value keeps a real 0 apart from null and undefined.
 * The first is formatted, the others give the missing text.
 */
const writeUnits = (count: number | null | undefined, missing = "0"): string =>
  typeof count === "number" ? formatCount(count) : missing;

/**
 * Tells the person whether the stock was updated. The marketplace can accept the request without having changed the
 * stock, which is no success.
 */
async function syncProduct({ client, place, run, showNotification }: MercadoLibreChannel, productId: string) {
  // This key must equal the one that the row's button compares with busyKey, or the button
  // wouldn't show that it is loading.
  const answer = await run(`sync-${productId}`, () => client.syncProduct({ ...place, productId }));
  // Without an answer there is no stock state to judge, so neither notice below is shown.
  if (!answer) return;
  // An answer without a result, or with any state other than "synced", counts as not confirmed.
  if (answer.result?.stockSyncStatus === "synced") {
    showNotification("Mercado Libre confirmo el stock actual de Quorvi.", "success");
  } else {
    showNotification("La vinculacion sigue activa, pero Mercado Libre aun no confirma el stock.", "error");
  }
}
