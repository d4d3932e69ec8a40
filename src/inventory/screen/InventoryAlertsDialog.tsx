/*
 * Shows the shortages that `buildInventoryAlerts` derives from the inventory, the recipes and the
 * threshold. It keeps no state: the alerts are worked out again on each render, and their order is
 * the one in which the builder returns them. A row takes its colour and its description from the
 * same stock, and pressing it closes the dialog and tells the caller which item to open.
 */
import type { DishNotes } from "../../goods/menu/dishRecipe";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { EmptyList, type ListCompleteness } from "../../ui/EmptyList";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { InventoryMediaImage } from "../media/InventoryMediaImage";
import { buildInventoryAlerts, type InventoryAlert } from "./inventoryAlerts";

interface InventoryAlertsDialogProps extends DishNotes {
  inventory: readonly InventoryProduct[];
  productsOnDevice: ListCompleteness;
  stockAlertThreshold: number;
  restaurantMode: boolean;
  photoAspectRatio: "1:1" | "3:4";
  /** Opens a product, or the group of a component. */
  onOpenItem: (itemId: string) => void;
  onClose: () => void;
}

const shopTexts = {
  title: "Alertas de inventario",
  empty: "No hay productos ni componentes por debajo del umbral configurado.",
  component: "Componente escaso",
  group: "Grupo de componentes",
  soldOut: "Sin stock",
  scarce: "Por agotarse",
};

/**
 * Has to offer the same keys as the shop's texts, because `describeAlert` and the dialog read
 * either set in the same way.
 */
const restaurantTexts: typeof shopTexts = {
  title: "Disponibilidad del menú",
  empty: "No hay platos, bebidas ni insumos por revisar.",
  component: "Insumo escaso",
  group: "Grupo de insumos",
  soldOut: "No disponible",
  scarce: "Disponibilidad baja",
};

/** Lists what is running out, scarcest first. A tap leads to where its stock can be raised. */
export default function InventoryAlertsDialog({ onClose, ...list }: InventoryAlertsDialogProps) {
  const { inventory, restaurant, productsOnDevice, stockAlertThreshold, restaurantMode } = list;
  const texts = restaurantMode ? restaurantTexts : shopTexts;
  // The restaurant's recipes go in along with the inventory, since the stock of a dish can depend
  // on its ingredients.
  const alerts = buildInventoryAlerts({ inventory, restaurant }, stockAlertThreshold);
  // The dialog closes first, so that it doesn't stay on top of what opens next. A component is
  // kept inside its group and is edited there, so its alert opens the group: a wheel in the group
  // "parts" asks for "parts", while a product asks for its own id.
  const open = (alert: InventoryAlert) => {
    onClose();
    list.onOpenItem(alert.alertType === "component" ? alert.groupId : alert.id);
  };
  // An empty list of alerts isn't yet good news while products are arriving, so `EmptyList` gets
  // the completeness and a text for loading.
  return (
    <QuorviModal
      isOpen
      mobileFull
      allowTouchScroll
      title={texts.title}
      maxWidth="sm:max-w-2xl"
      backLayerId="inventory:availability-alerts"
      backLayerLabel={texts.title}
      backLayerPriority={850}
      onClose={onClose}
    >
      {alerts.length === 0 && (
        <EmptyList completeness={productsOnDevice} loadingText="Cargando inventario...">
          <EmptyPlace text={texts.empty} />
        </EmptyList>
      )}
      <ul className="flex flex-col gap-2">
        {alerts.map((alert) => {
          // Zero and less count as sold out and get the stronger colour, so a stock of -2 looks
          // like 0, and a stock of 3 gets the warning colour.
          const stock = alert.effectiveStock;
          const colours = stock <= 0 ? "bg-bad-ground text-bad" : "bg-warn-ground text-warn";
          return (
            // Large stores have thousands of alerts, so those out of view aren't laid out.
            <li key={alert.id} className="[contain-intrinsic-block-size:auto_4.5rem] [content-visibility:auto]">
              <button
                type="button"
                onClick={() => open(alert)}
                className={`flex w-full items-center gap-3 rounded-card p-2 text-left ${colours}`}
              >
                <InventoryMediaImage
                  product={alert}
                  iconSize={24}
                  className={`h-14 ${list.photoAspectRatio === "3:4" ? "aspect-3/4" : "aspect-square"}`}
                />
                <span className="min-w-0 flex-1">
                  <span className="line-clamp-2 font-medium text-ink">{alert.name}</span>
                  <span className="block truncate text-small">{describeAlert(alert, texts)}</span>
                </span>
                <span className="shrink-0 pr-2 font-bold text-title tabular-nums">{stock.toLocaleString("es-CO")}</span>
              </button>
            </li>
          );
        })}
      </ul>
    </QuorviModal>
  );
}

/**
 * The kind of alert is checked before the stock, so a component with a stock of 0 still reads
 * "Componente escaso · Partes", even though its row has the colour of something sold out. For
 * products the limit is the same `<= 0` as for the colour, and the two have to change together. A
 * group without a name is replaced by the general word for groups.
 */
function describeAlert(alert: InventoryAlert, texts: typeof shopTexts): string {
  if (alert.alertType === "component") return `${texts.component} · ${alert.groupName || texts.group}`;
  return alert.effectiveStock <= 0 ? texts.soldOut : texts.scarce;
}
