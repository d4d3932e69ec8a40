/*
 * Builds the box with facts about a dish from the product's restaurantMenu and from the check of
 * its modifiers. Each line appears only if it has something to say, and a product without
 * restaurantMenu gets no box.
 */
import type { ModifierSelectionCheck } from "../../../../goods/menu/modifierSelection";
import type { StorefrontProduct } from "../../storefrontProps";

interface DishInformationProps {
  product: StorefrontProduct;
  modifiers: ModifierSelectionCheck;
  restaurantMode?: boolean;
}

/** Answers what guests ask about a dish: how long it takes, what it includes, and which allergens it contains. */
export function DishInformation({ product, modifiers, restaurantMode = false }: DishInformationProps) {
  if (!product.restaurantMenu) return null;
  // The defaults stand in for undefined fields, so that the length checks below work on menus that
  // were only partly filled in.
  const { prepMinutes = 0, comboItems = [], dietaryTags = [], allergens = [] } = product.restaurantMenu;
  // The range is shown when at least one choice is required, so purely optional modifiers add no
  // line.
  const { minimum, maximum } = modifiers;
  // A quantity of 0 or none counts as 1, and an empty label gets a general word: in a restaurant,
  // such an item reads "1 × Plato o bebida".
  const combo = comboItems.map(
    ({ quantity, label }) => `${quantity || 1} × ${label || (restaurantMode ? "Plato o bebida" : "Producto")}`,
  );
  return (
    <section className="flex flex-col gap-1 rounded-card border border-line p-3 text-small">
      <h3 className="font-semibold text-body">Información del plato</h3>
      {prepMinutes > 0 && <p>Preparación aproximada: {prepMinutes} min</p>}
      {combo.length > 0 && <p>Este combo incluye: {combo.join(" · ")}</p>}
      {dietaryTags.length > 0 && <p>Etiquetas: {dietaryTags.join(" · ")}</p>}
      {allergens.length > 0 && <p className="text-warn">Alérgenos: {allergens.join(", ")}</p>}
      {minimum > 0 && (
        <p>
          Elige entre {minimum} y {maximum} {restaurantMode ? "adiciones" : "modificadores"}.
        </p>
      )}
    </section>
  );
}
