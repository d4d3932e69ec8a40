import { WarningNote } from "../../ui/feedback/WarningNote";
import { CONTACTS_PART } from "../settings/catalogBlock";
import type { OrderingGap } from "./orderingGap";

interface OrderingNoteProps {
  gap: OrderingGap;
  /** Opens a section of the store's settings. Missing for people without access to them. */
  onOpenSettings?: (section: string) => void;
}

/** Explains why nobody can order. Without this note the catalog would look complete, although it has no cart. */
export function OrderingNote({ gap, onOpenSettings }: OrderingNoteProps) {
  const open = (section: string) => onOpenSettings && (() => onOpenSettings(section));
  return gap === "whatsapp" ? (
    <WarningNote
      said="Falta tu WhatsApp: tus clientes no pueden pedir."
      openLabel="Poner mi WhatsApp"
      onOpen={open(`catalogo#${CONTACTS_PART}`)}
    >
      Sin él, el catálogo no tiene carrito.
    </WarningNote>
  ) : (
    <WarningNote said="Tus clientes no pueden pedir." openLabel="Abrir métodos de pago" onOpen={open("pagos")}>
      Los pedidos por WhatsApp están apagados, y no hay ningún método de pago listo.
    </WarningNote>
  );
}
