import { Settings, Store } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { PageHead } from "../../ui/PageHead";

interface CatalogHeaderProps {
  restaurantMode: boolean;
  /** True when buyers can fill a cart in the catalog. */
  takesOrders: boolean;
  onOpenSettings?: () => void;
}

export function CatalogHeader({ restaurantMode, takesOrders, onOpenSettings }: CatalogHeaderProps) {
  const settings = restaurantMode ? "Abrir configuración del menú digital" : "Abrir configuracion del catalogo";
  return (
    <PageHead
      icon={Store}
      title={getCatalogTitle(restaurantMode)}
      text={
        restaurantMode
          ? "Comparte el enlace público o genera los QR de mesa desde la configuración del restaurante."
          : takesOrders
            ? "Comparte este enlace para que tus clientes armen pedidos sin iniciar sesion."
            : "Comparte este enlace para que tus clientes vean tus productos."
      }
      actions={
        onOpenSettings && (
          <QuorviSecondaryButton
            icon={Settings}
            title={settings}
            aria-label={settings}
            onClick={onOpenSettings}
            className="w-11 px-0!"
          />
        )
      }
    />
  );
}

export const getCatalogTitle = (restaurantMode: boolean) => (restaurantMode ? "Menú digital" : "Catálogo público");
