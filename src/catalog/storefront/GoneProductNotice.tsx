import { TopBanner } from "../../ui/feedback/TopBanner";

/** For who comes by a link that is older than the catalog. "Back" takes it away, like the product that it stands for. */
export default function GoneProductNotice({ onClose }: { onClose: () => void }) {
  return (
    <TopBanner notification={{ msg: "Este producto ya no está disponible.", type: "warning" }} onClose={onClose} />
  );
}
