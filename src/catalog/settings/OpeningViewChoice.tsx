/*
 * Offers the catalog's first view as two radio rows, while the caller keeps the choice as a
 * boolean. It holds no state: the boolean comes in as a prop and the new one goes out through
 * `onChange`.
 */
import { QuorviRadioRows } from "../../ui/controls/QuorviRadioRows";

interface OpeningViewChoiceProps {
  showsCategoriesFirst: boolean;
  onChange: (showsCategoriesFirst: boolean) => void;
  restaurantMode: boolean;
  /** Describes to a restaurant a menu that opens with its categories. */
  menuHint: string;
}

/** Lets the store choose what buyers see first in the catalog. */
export function OpeningViewChoice({
  showsCategoriesFirst,
  onChange,
  restaurantMode,
  menuHint,
}: OpeningViewChoiceProps) {
  // The boolean is translated both ways: true selects "categories", and choosing "products"
  // reports false. The strings must therefore be the same in `value`, in the options and in the
  // comparison. `menuHint` is used only for a restaurant.
  return (
    <QuorviRadioRows
      name="catalog-opening-view"
      label="Vista inicial"
      value={showsCategoriesFirst ? "categories" : "products"}
      options={[
        {
          value: "products",
          label: restaurantMode ? "Platos y bebidas" : "Productos",
          description: restaurantMode
            ? "El menú abre directamente en platos y bebidas."
            : "El catalogo abre directo en productos.",
        },
        {
          value: "categories",
          label: "Categorias",
          description: restaurantMode ? menuHint : "El catalogo abre con categorias activas.",
        },
      ]}
      onChange={(opening) => onChange(opening === "categories")}
    />
  );
}
