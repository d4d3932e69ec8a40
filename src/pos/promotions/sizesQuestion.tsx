import type { DearerSize } from "../../goods/menu/sizePrices";
import { DearerSizes } from "../../inventory/editor/DearerSizes";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";

/** A campaign's price for a product holds for all its sizes, which not everybody expects who types it. */
export const askAboutSizes = (sizes: readonly DearerSize[]): ConfirmRequest => ({
  title: "¿Vender todas las variables a ese precio?",
  msg: <DearerSizes sizes={sizes} />,
  confirmText: "Sí, guardar",
  danger: false,
});
