/*
 * Gives a new element its label and first props; layoutAdditions.ts copies the entry of the chosen
 * kind into the node that it inserts.
 */
import type { PremiumLayoutElementKind, PremiumLayoutElementProps } from "../../../store-design/layoutNodes";

/**
 * Requires an entry for each kind and checks its props against that kind alone. Partial lets an
 * entry leave props out.
 */
type ElementDefaults = {
  [Kind in PremiumLayoutElementKind]: { label: string; props: Partial<PremiumLayoutElementProps[Kind]> };
};

/** The values of a new element of each kind. */
export const premiumLayoutElementDefaults: Readonly<ElementDefaults> = {
  text: { label: "Texto", props: { text: "Nuevo texto", as: "p" } },
  image: { label: "Imagen", props: { src: "", alt: "Imagen" } },
  link: { label: "Enlace", props: { label: "Enlace", href: "#", underline: true } },
  divider: { label: "Separador", props: { thickness: 1, color: "#e5e7eb", style: "solid" } },
  spacer: { label: "Espacio", props: { size: 32 } },
  productCollection: {
    label: "Coleccion",
    props: { source: "all", limit: 12, columns: 4, showSearch: true, showFilters: true, showSort: true },
  },
  slot: { label: "Slot", props: { slotId: "content", emptyLabel: "Contenido editable" } },
  button: { label: "Botón", props: { label: "Llamado a la acción", href: "#", variant: "primary" } },
};
