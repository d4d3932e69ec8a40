import { QuorviTextField } from "../../ui/controls/QuorviFields";
import type { CatalogBlockProps } from "./catalogBlock";

/** The text with which buyers' messages begin, unless the contact has one of its own. */
export function ContactMessageSection({ values, change, restaurantMode }: CatalogBlockProps) {
  return (
    <QuorviTextField
      id="catalog-contact-message"
      label="Mensaje predeterminado general"
      placeholder={
        restaurantMode ? "Mensaje del botón de contacto del menú" : "Mensaje del boton de contacto del catálogo"
      }
      maxLength={500}
      disabled={!values.catalogEnabled}
      value={values.catalogContactMessage}
      onChange={({ target }) => change({ catalogContactMessage: target.value })}
      className="rounded-card border border-line bg-surface p-4"
    />
  );
}
