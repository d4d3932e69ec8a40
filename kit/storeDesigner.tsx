/*
 * Opens the store designer on an invented store whose style, size and theme come from the query
 * string. The parameters are read once while the module loads, so changing them takes a reload.
 * The component holds the saved design and whether the designer is open, and it passes the design
 * back in when the designer is opened again.
 */
import { useState } from "react";
import PremiumStoreBuilder from "../src/online-store/builder/PremiumStoreBuilder";
import { premiumStorefrontStyles } from "../src/store-design/builderTheme";
import { QuorviPrimaryButton } from "../src/ui/controls/QuorviButtons";
import { addPhoto, inventDesignedStore } from "./designedStore";
import { enlargeDesign } from "./largeDesign";

const options = new URLSearchParams(location.search);
/**
 * A missing or unknown style falls back to "standard", so the code below always gets an id from
 * the list.
 */
const style = premiumStorefrontStyles.find((id) => id === options.get("disenador")) ?? "standard";
/**
 * The default applies only when the parameter is missing, so productos=0 asks for no products
 * instead of 40.
 */
const invented = inventDesignedStore(style, Number(options.get("productos") ?? 40));
const catalog = { ...invented.catalog, items: invented.catalog.items.map(addPhoto) };
const design = enlargeDesign(invented.config, Number(options.get("elementos") ?? 0));
const store = { id: "tienda-de-muestra", ...invented.store };
// Only the presence of the parameter counts: even oscuro=0 turns the dark theme on.
document.documentElement.classList.toggle("quorvi-dark", options.has("oscuro"));

/**
 * The designer of an online store, without a backend:
 *
 *   /kit/?disenador=fashion-commerce&productos=3000&elementos=120&oscuro&restaurante
 *
 * "Guardar" keeps the design until the page is reloaded. Until then, the designer can be opened again.
 */
export function StoreDesigner() {
  // With "nueva" the designer starts from a config that is merely disabled, as for an owner
  // without a design. The state sits outside the designer, so it outlives closing it.
  const [config, setConfig] = useState(options.has("nueva") ? { enabled: false } : design);
  const [isOpen, setIsOpen] = useState(true);
  const close = () => setIsOpen(false);
  if (!isOpen) {
    return (
      <main className="p-4">
        <QuorviPrimaryButton onClick={() => setIsOpen(true)}>Abrir el diseñador</QuorviPrimaryButton>
      </main>
    );
  }
  return (
    <PremiumStoreBuilder
      catalog={catalog}
      store={store}
      premiumStoreConfig={config as typeof invented.config}
      previewUrl={`/kit/?tienda=${style}`}
      onSave={(saved) => {
        // The design is stored before closing, so reopening starts from what was just saved.
        setConfig(saved);
        close();
        return true;
      }}
      onClose={close}
      onOpenQuorviMenu={close}
      onOpenSupport={close}
    />
  );
}
