import { ScanBarcode } from "lucide-react";
import { ToolButton } from "../cart/ToolButton";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";

/** Opens the camera from the cart, where the products and their code field have no room beside it. */
export function ScanButton() {
  const { sale } = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  if (restaurantMode) return null;
  return (
    <ToolButton
      icon={ScanBarcode}
      title="Escanear"
      aria-label="Escanear"
      onClick={() => sale.setState({ dialog: "scanner" })}
      data-quorvi-pos-cart-duplicate-action="scanner"
      className="xl:hidden"
    />
  );
}
