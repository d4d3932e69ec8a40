import { Settings } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";

interface CatalogHeaderProps {
  restaurantMode: boolean;
  onOpenSettings?: () => void;
}

export function CatalogHeader({ restaurantMode, onOpenSettings }: CatalogHeaderProps) {
  const settings = restaurantMode ? "Abrir configuración del menú digital" : "Abrir configuracion del catalogo";
  return (
    <header className="flex items-start justify-between gap-3">
      <div className="min-w-0">
        <h1 className="font-semibold text-title">{getCatalogTitle(restaurantMode)}</h1>
        <p className="text-muted text-small">
          {restaurantMode
            ? "Comparte el enlace público o genera los QR de mesa desde la configuración del restaurante."
            : "Comparte este enlace para que tus clientes armen pedidos sin iniciar sesion."}
        </p>
      </div>
      {onOpenSettings && (
        <QuorviSecondaryButton
          icon={Settings}
          title={settings}
          aria-label={settings}
          onClick={onOpenSettings}
          className="w-11 shrink-0 px-0!"
        />
      )}
    </header>
  );
}

export const getCatalogTitle = (restaurantMode: boolean) => (restaurantMode ? "Menú digital" : "Catálogo público");
