/*
 * Draws a heading and a switch whose state belongs to the parent: `showsCategories` marks the tab,
 * and a change is reported through one of two callbacks.
 */
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";

interface CatalogTabsProps {
  showsCategories: boolean;
  onShowProducts: () => void;
  onShowCategories: () => void;
}

/**
 * The handler below takes every value but "products" for the categories, so a third tab would need
 * its own branch.
 */
const TABS = [
  { value: "products", label: "Productos" },
  { value: "categories", label: "Categorías" },
] as const;

/** Switches between the products and the categories of a catalog that is shown as a list. */
export function CatalogTabs({ showsCategories, onShowProducts, onShowCategories }: CatalogTabsProps) {
  return (
    <div className="flex flex-col gap-2">
      <h2 className="font-semibold text-title">Descubre nuestros productos</h2>
      <QuorviSegmentedControl
        aria-label="Vista del catálogo"
        value={showsCategories ? "categories" : "products"}
        onChange={(tab) => (tab === "products" ? onShowProducts() : onShowCategories())}
        options={TABS}
      />
    </div>
  );
}
