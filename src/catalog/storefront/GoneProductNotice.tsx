import { TopBanner } from "../../ui/feedback/TopBanner";

/**
 * Tells a buyer that the product in the link is no longer in the catalog. "Back" closes it, as it would close the
 * product.
 */
export default function GoneProductNotice({ onClose }: { onClose: () => void }) {
  return (
    <TopBanner notification={{ msg: "Este producto ya no está disponible.", type: "warning" }} onClose={onClose} />
  );
}
