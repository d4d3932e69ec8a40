/*
 * Opens the configurator in one of two forms: a quantity for each variant, or a form with variant,
 * add-ons and total that works on the prompt.
 */
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { useCartActions } from "../../cart/useCartActions";
import { usePosShell } from "../../state/PosSaleProvider";
import { ConfiguratorForm } from "./ConfiguratorForm";
import type { ConfiguratorPrompt } from "./configuratorRules";
import { VariantQuantities } from "./VariantQuantities";

/** Asks which product exactly. Where only the variant is open, each one is counted in place. */
export function ConfiguratorDialog({ prompt }: { prompt: ConfiguratorPrompt }) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const { closePrompt } = useCartActions();
  const { product } = prompt;
  // A shirt in sizes S and M without add-ons is counted by variant. One add-on, or restaurant
  // mode, leads to the form instead, as does a product without selectable variants.
  const countsVariants = !restaurantMode && !product.addons?.length && getSelectableVariants(product).length > 0;
  return (
    <QuorviModal
      isOpen
      onClose={closePrompt}
      title={restaurantMode ? "Personalizar plato o bebida" : "Configurar producto"}
      backLayerId="pos:product-configurator"
      backLayerPriority={930}
    >
      {countsVariants ? <VariantQuantities product={product} /> : <ConfiguratorForm prompt={prompt} />}
    </QuorviModal>
  );
}
