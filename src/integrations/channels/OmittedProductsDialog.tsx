/*
 * Shows the omitted products of a feed in a modal, a page at a time. The caller mounts it only
 * while it should be visible, so each opening starts on the first page. The page that is shown is
 * derived from the chosen one and the current length of the list.
 */
import { useState } from "react";
import type { FeedExcludedProduct } from "../../catalog/feeds/feedSelection";
import { PageSteps } from "../../ui/controls/PageSteps";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface OmittedProductsDialogProps {
  /** The name of the feed. */
  label: string;
  products: readonly FeedExcludedProduct[];
  onClose: () => void;
}

/**
 * Also named in the text above the list, so the two can't differ.
 */
const PAGE_SIZE = 8;

/** Lists the products that a network doesn't receive, with the reasons. */
export function OmittedProductsDialog({ label, products, onClose }: OmittedProductsDialogProps) {
  // Counts from 0 and may point past the end of a list that got shorter. The step buttons
  // therefore count from `page`, the corrected value.
  const [chosenPage, setPage] = useState(0);
  // 17 products give 3 pages, the last with one product. The minimum of 1 keeps `page` at 0, not
  // -1, for an empty list.
  const pageCount = Math.max(1, Math.ceil(products.length / PAGE_SIZE));
  // The list can get shorter while it is open, when somebody corrects products on another device.
  const page = Math.min(chosenPage, pageCount - 1);
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={`Productos omitidos · ${label}`}
      bodyClassName="flex flex-col gap-4"
      backLayerId="admin:marketplaces:omitted-products"
    >
      {products.length === 0 ? (
        <EmptyPlace text="No hay productos omitidos en la vista local." />
      ) : (
        <>
          <p className="text-muted text-small">
            {`Corrige estos productos o conserva su exclusión intencional. Se muestran ${PAGE_SIZE} por pagina.`}
          </p>
          <ul className="flex flex-col divide-y divide-line">
            {products.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE).map(({ id, name, reason }) => (
              <li key={id} className="py-2">
                <p className="truncate font-medium">{name}</p>
                <p className="text-muted text-small">{reason}</p>
              </li>
            ))}
          </ul>
          {pageCount > 1 && (
            <PageSteps
              text={`Pagina ${page + 1} de ${pageCount}`}
              onPrevious={page > 0 ? () => setPage(page - 1) : undefined}
              onNext={page < pageCount - 1 ? () => setPage(page + 1) : undefined}
            />
          )}
        </>
      )}
    </QuorviModal>
  );
}
