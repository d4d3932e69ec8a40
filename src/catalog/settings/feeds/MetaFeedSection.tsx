/*
 * Renders a foldable settings block that gives the owner the address of the store's CSV feed for
 * Meta, the number of products that are ready for it and the steps to connect it. The address
 * depends on the store's id alone, so it can be shown before the rows are calculated. The count
 * and the saved file need the rows, and FeedAddress, which receives them, calls back for both with
 * a list that is no longer undefined.
 */
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { saveFeedFile } from "../../feeds/feedFiles";
import type { FeedBaseRow } from "../../feeds/feedRows";
import { buildMetaCatalogCsv, getMetaCatalogFeedUrl, summarizeMetaCatalogFeed } from "../../feeds/metaFeed";
import { FeedAddress, FeedSteps } from "./FeedAddress";
import type { FeedSectionProps } from "./feedSection";

const STEPS = [
  "Agrega esta URL como fuente programada, no como carga manual.",
  "Programa la fuente para actualizar cada hora.",
  "Publica en Quorvi después de cambiar los productos.",
  "Conecta el catalogo a tu WhatsApp Business.",
];

/**
 * The block keeps no state of its own. The parent decides with `isFeedOpen` whether it is open,
 * and `onToggle` only asks for a change.
 */
export function MetaFeedSection({ id, isFeedOpen, onToggle, rows, store, showNotification }: FeedSectionProps) {
  return (
    <FoldedBlock
      id={id}
      title="Meta / WhatsApp Business"
      text="Feed CSV para Commerce Manager"
      badge="Disponible"
      isOpen={isFeedOpen}
      onToggle={onToggle}
    >
      <p className="text-small">
        El feed usa los productos publicados de tu catálogo básico o tienda online, sin grupos de componentes.
      </p>
      <FeedAddress
        title="URL preparada para Meta"
        address={getMetaCatalogFeedUrl(store.id)}
        rows={rows}
        describeCount={describeCount}
        saveFile={(shown) => saveFeedFile("meta", store, buildMetaCatalogCsv(shown))}
        showNotification={showNotification}
      />
      <p className="text-muted text-small">
        Con esta URL, Meta siempre recibe lo último que publicaste. Quorvi la actualiza al publicar; Meta y WhatsApp
        pueden tardar hasta 24 horas en mostrar los cambios.
      </p>
      <FeedSteps steps={STEPS} />
      <p className="rounded-control bg-warn-ground p-3 text-small text-warn">
        Quorvi entrega el CSV de más vendido a menos vendido. WhatsApp no garantiza usar el orden físico del archivo
        como orden visual: crea una colección “Más vendidos” y reordena sus artículos desde WhatsApp Business para fijar
        cómo los verán tus clientes.
      </p>
    </FoldedBlock>
  );
}

/**
 * Both numbers come from the same summary, so they describe the same rows. With 12 products of
 * which 9 can be published, the text begins "Listos para feed: 9/12". The sentence about omitted
 * products is fixed and also appears when none is omitted.
 */
function describeCount(rows: readonly FeedBaseRow[]): string {
  const { publishableProducts, totalProducts } = summarizeMetaCatalogFeed(rows);
  return `Listos para feed: ${publishableProducts}/${totalProducts}. Los productos sin imagen HTTPS, titulo, descripcion, precio o link se omiten para evitar rechazos.`;
}
