import type { ComponentType } from "react";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import { RestaurantLoyaltySettingsSection } from "../../loyalty/RestaurantLoyaltySettingsSection";
import { RestaurantGastronomySection } from "../../menu/RestaurantGastronomySection";
import { RestaurantFloorPlan } from "../../tables/RestaurantFloorPlan";
import { RoomsTask } from "../../tables/RoomsTask";
import { TablesTask } from "../../tables/TablesTask";
import type { RestaurantCapability } from "../operatingModel";
import { DeliveryChannelTask } from "../tasks/DeliveryChannelTask";
import { DeliveryLocationTask } from "../tasks/DeliveryLocationTask";
import { DemandTask } from "../tasks/DemandTask";
import { DevicesTask } from "../tasks/DevicesTask";
import { FiscalTask } from "../tasks/FiscalTask";
import { HoursTask } from "../tasks/HoursTask";
import { ModelTask } from "../tasks/ModelTask";
import { SchedulesTask } from "../tasks/SchedulesTask";
import { StationsTask } from "../tasks/StationsTask";
import type { RestaurantTaskProps } from "./restaurantHub";

const RestaurantDeliverySettingsSection = lazyWindow<RestaurantTaskProps>(async () => {
  const { RestaurantDeliverySettingsSection: Section } = await import(
    "../../delivery/RestaurantDeliverySettingsSection"
  );
  return { default: Section };
});

const RestaurantCateringSection = lazyWindow<RestaurantTaskProps>(
  () => import("../../catering/RestaurantCateringSection"),
);
const RestaurantAggregatorSettingsSection = lazyWindow<RestaurantTaskProps>(
  () => import("../../aggregators/RestaurantAggregatorSettingsSection"),
);
const RestaurantGuestFlowSection = lazyWindow<RestaurantTaskProps>(
  () => import("../../guestFlow/RestaurantGuestFlowSection"),
);

interface RestaurantTask {
  title: string;
  /** The task is hidden without this capability. */
  needs?: RestaurantCapability;
  /** The task's form. A large one, or one that belongs to another matter, is loaded when it opens: `lazyWindow`. */
  Content: ComponentType<RestaurantTaskProps & { onClose: () => void }>;
  /** The text while it is loaded. */
  loadingText?: string;
}

/** All tasks, whichever area leads to them. To add one, add it here and an entry to `settingsAreas`. */
const restaurantTasks = {
  model: { title: "Modelo y modalidades", Content: ModelTask },
  hours: { title: "Horarios semanales", Content: HoursTask },
  schedules: { title: "Menús por horario", Content: SchedulesTask },
  demand: { title: "Disponibilidad y tiempos", Content: DemandTask },
  tables: { title: "Administrar mesas y QR", Content: TablesTask },
  rooms: { title: "Salones", Content: RoomsTask },
  floor: { title: "Plano de mesas", needs: "floorPlan", Content: RestaurantFloorPlan },
  gastronomy: { title: "Menú, recetas e insumos", needs: "gastronomy", Content: RestaurantGastronomySection },
  deliveryChannel: { title: "Canal de domicilios", Content: DeliveryChannelTask },
  deliveryLocation: { title: "Ubicación del restaurante", Content: DeliveryLocationTask },
  deliveryPricing: {
    title: "Cobertura y tarifas",
    Content: RestaurantDeliverySettingsSection,
    loadingText: "Preparando tarifas de domicilio…",
  },
  stations: { title: "Estaciones y rutas de cocina", needs: "kitchenDisplay", Content: StationsTask },
  devices: { title: "Dispositivos y avisadores", needs: "kitchenDisplay", Content: DevicesTask },
  guestFlow: { title: "Reservas y lista de espera", needs: "guestFlow", Content: RestaurantGuestFlowSection },
  loyalty: { title: "Fidelización", needs: "loyalty", Content: RestaurantLoyaltySettingsSection },
  aggregators: { title: "Agregadores de pedidos", needs: "aggregators", Content: RestaurantAggregatorSettingsSection },
  catering: { title: "Eventos y catering", needs: "catering", Content: RestaurantCateringSection },
  fiscal: { title: "Fiscal, impuestos y propina", needs: "fiscal", Content: FiscalTask },
} satisfies Record<string, RestaurantTask>;

export type RestaurantTaskId = keyof typeof restaurantTasks;

export const getRestaurantTask = (id: RestaurantTaskId): RestaurantTask => restaurantTasks[id];
