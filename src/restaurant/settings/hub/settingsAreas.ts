import {
  Bike,
  Cable,
  CalendarCheck,
  CalendarClock,
  ChefHat,
  Clock,
  DoorOpen,
  Gauge,
  Gift,
  LayoutDashboard,
  Link,
  type LucideIcon,
  MapPin,
  PartyPopper,
  Printer,
  QrCode,
  ReceiptText,
  Route,
  Settings2,
  SlidersHorizontal,
  Soup,
  Store,
  UtensilsCrossed,
} from "lucide-react";
import type { ComponentType } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import { countOf } from "../../../core/rules/text";
import { isValidGeoPoint } from "../../delivery/deliveryQuote";
import { normalizeKitchenStations } from "../../kitchen/stations";
import { QuickTableCard } from "../../tables/QuickTableCard";
import { normalizeRestaurantDemandControl } from "../demandControl";
import { normalizeDiningRooms } from "../diningRooms";
import { normalizeRestaurantLocation } from "../location";
import { getEditedMenuSchedules } from "../openingHours";
import { resolveRestaurantOperatingModel, restaurantOperatingModelOptions } from "../operatingModel";
import { listServedModes, takesOrders } from "../serviceModes";
import type { RestaurantHub, RestaurantTaskProps } from "./restaurantHub";
import type { RestaurantTaskId } from "./tasks";

interface Entry {
  icon: LucideIcon;
  title: string;
  text: string;
  /** A text about the task's present state. */
  getState?: (hub: RestaurantHub) => string;
}

interface TaskEntry extends Entry {
  task: RestaurantTaskId;
  /** Missing if every restaurant has the task. */
  isOffered?: (capabilities: RestaurantHub["capabilities"]) => boolean;
}

export interface SettingsArea extends Entry {
  id: string;
  /** A restaurant that begins can do without it. */
  isForLater?: boolean;
  /** The heading over the area's tasks. */
  heading: string;
  advice: string;
  /** Comes before its tasks. */
  Lead?: ComponentType<RestaurantTaskProps>;
  tasks: readonly TaskEntry[];
}

const getDemand = ({ restaurant }: RestaurantHub) => normalizeRestaurantDemandControl(restaurant.onlineOrdering);
const countStations = ({ restaurant }: RestaurantHub) => normalizeKitchenStations(restaurant.kitchenStations).length;

const getRooms = ({ restaurant }: RestaurantHub) => normalizeDiningRooms(restaurant.diningRooms);
const countTables = ({ tables }: RestaurantHub) => countOf(tables.tables.length, "mesa", "mesas");

/** A text about the tables. Until they are loaded, it must not say that there are none. */
function describeTables({ tables: { status } }: RestaurantHub, known: string): string {
  if (status === "error") return "Consulta pendiente";
  return status === "ready" ? known : "Preparando información";
}

const DEMAND_WORDS = { open: "Pedidos abiertos", busy: "Alta demanda", paused: "Pedidos pausados" };

const demandEntry: TaskEntry = {
  task: "demand",
  icon: Gauge,
  title: "Disponibilidad y tiempos",
  text: "Abierto, alta demanda, pausa y pedidos programados.",
  getState: (hub) => `${getDemand(hub).promisedPrepMinutes} min prometidos`,
};

/** What a restaurant can set, in the order in which it needs it. */
export const restaurantSettingsAreas: readonly SettingsArea[] = [
  {
    id: "tables",
    icon: QrCode,
    title: "Mesas y códigos QR",
    text: "Crea mesas, organiza salones, imprime QR y prepara el plano de atención.",
    getState: (hub) =>
      describeTables(hub, `${countTables(hub)} · ${countOf(getRooms(hub).length, "salón", "salones")}`),
    heading: "Mesas y sala",
    advice: "Entra solo a la tarea que necesitas; no tienes que configurar todo para comenzar.",
    Lead: QuickTableCard,
    tasks: [
      {
        task: "tables",
        icon: QrCode,
        title: "Administrar mesas y QR",
        text: "Crear, actualizar, pausar, ver o reemplazar códigos.",
        getState: (hub) => describeTables(hub, countTables(hub)),
      },
      {
        task: "rooms",
        icon: DoorOpen,
        title: "Salones",
        text: "Agrupa mesas por ambiente, piso o terraza.",
        getState: (hub) => {
          const count = getRooms(hub).length;
          return count === 0 ? "Área principal" : countOf(count, "salón configurado", "salones configurados");
        },
      },
      {
        task: "floor",
        icon: LayoutDashboard,
        title: "Plano de mesas",
        text: "Ubica las mesas visualmente para que sala opere más rápido.",
        getState: () => "Guardado inmediato",
        isOffered: ({ floorPlan }) => floorPlan,
      },
    ],
  },
  {
    id: "service",
    icon: Clock,
    title: "Servicio y horarios",
    text: "Modelo de atención, modalidades, disponibilidad y tiempos prometidos.",
    getState: (hub) =>
      `${countOf(listServedModes(hub).length, "modalidad", "modalidades")} · ${DEMAND_WORDS[getDemand(hub).status]}`,
    heading: "Lo básico primero",
    advice: "Configura cómo atiendes hoy. Las capacidades profesionales permanecen disponibles dentro del modelo.",
    tasks: [
      {
        task: "model",
        icon: Store,
        title: "Modelo y modalidades",
        text: "Servicio a mesa, mostrador, recoger, domicilio y pedido autónomo.",
        getState: ({ restaurant }) => {
          const { model } = resolveRestaurantOperatingModel(restaurant);
          return restaurantOperatingModelOptions.find(({ id }) => id === model)?.label ?? "Personalizado";
        },
      },
      {
        task: "hours",
        icon: Clock,
        title: "Horarios semanales",
        text: "Define apertura y cierre para cada día.",
        getState: () => "7 días configurables",
      },
      demandEntry,
      {
        task: "schedules",
        icon: CalendarClock,
        title: "Menús por horario",
        text: "Desayuno, almuerzo, cena y categorías disponibles.",
        getState: ({ restaurant }) => {
          const active = getEditedMenuSchedules(restaurant.menuSchedules).filter(({ enabled }) => enabled);
          return countOf(active.length, "activo", "activos");
        },
      },
    ],
  },
  {
    id: "delivery",
    icon: Bike,
    title: "Domicilios",
    text: "Activa el canal, configura ubicación, cobertura, tarifas y enlace público.",
    getState: ({ restaurant }) => (takesOrders(restaurant, "delivery") ? "Canal habilitado" : "Opcional · desactivado"),
    heading: "Todo domicilio en un solo lugar",
    advice: "Activa primero el canal. Luego completa ubicación y, cuando lo necesites, tarifas o zonas especiales.",
    tasks: [
      {
        task: "deliveryChannel",
        icon: Link,
        title: "Canal y enlace público",
        text: "Activa domicilios y comparte el menú correcto en redes o WhatsApp.",
        getState: ({ restaurant }) => (takesOrders(restaurant, "delivery") ? "Habilitado" : "Desactivado"),
      },
      {
        task: "deliveryLocation",
        icon: MapPin,
        title: "Ubicación del restaurante",
        text: "GPS, nomenclatura y comprobación del punto en el mapa.",
        getState: ({ restaurant }) => {
          const location = normalizeRestaurantLocation(restaurant.location);
          return isValidGeoPoint(location) && location.address ? "Completa" : "Pendiente";
        },
      },
      {
        task: "deliveryPricing",
        icon: Route,
        title: "Cobertura y tarifas",
        text: "Distancias, precios, pedido mínimo, zonas y recargos.",
        getState: ({ restaurant }) =>
          toFields(restaurant.deliveryPricing).enabled === true ? "Cotización por GPS activa" : "Cotización opcional",
      },
      { ...demandEntry, text: "Pausa el canal, comunica alta demanda o recibe pedidos programados." },
    ],
  },
  {
    id: "kitchen",
    icon: ChefHat,
    title: "Cocina y producción",
    text: "Recetas, insumos, estaciones, rutas de comandas y dispositivos.",
    getState: (hub) =>
      hub.capabilities.kitchenDisplay
        ? countOf(countStations(hub), "estación configurada", "estaciones configuradas")
        : "Actívala solo si la necesitas",
    heading: "Producción y comandas",
    advice:
      "Un restaurante sencillo puede operar sin estaciones. Activa estos flujos solo cuando aporten claridad al equipo.",
    tasks: [
      {
        task: "gastronomy",
        icon: Soup,
        title: "Menú, recetas e insumos",
        text: "Disponibilidad, costos, recetas, alérgenos y modificadores.",
        getState: () => "Ingeniería de menú",
        isOffered: ({ gastronomy }) => gastronomy,
      },
      {
        task: "stations",
        icon: UtensilsCrossed,
        title: "Estaciones y rutas",
        text: "Tiempos, capacidad, cursos y destino de cada plato.",
        getState: (hub) => countOf(countStations(hub), "estación", "estaciones"),
        isOffered: ({ kitchenDisplay }) => kitchenDisplay,
      },
      {
        task: "devices",
        icon: Printer,
        title: "Dispositivos y avisadores",
        text: "Impresión, pantallas y localizadores de pedido listo.",
        getState: () => "Configuración local",
        isOffered: ({ kitchenDisplay }) => kitchenDisplay,
      },
      {
        task: "model",
        icon: SlidersHorizontal,
        title: "Activar herramientas de cocina",
        text: "Habilita producción o pantalla de cocina desde el modelo operativo.",
        getState: () => "Opcional",
        isOffered: ({ gastronomy, kitchenDisplay }) => !gastronomy && !kitchenDisplay,
      },
    ],
  },
  {
    id: "advanced",
    icon: Settings2,
    title: "Más herramientas",
    text: "Reservas, fidelización, eventos, agregadores y cumplimiento fiscal.",
    isForLater: true,
    heading: "Configuración avanzada",
    advice: "Estas herramientas no son necesarias para comenzar. Estarán aquí cuando la operación las pida.",
    tasks: [
      {
        task: "guestFlow",
        icon: CalendarCheck,
        title: "Reservas y lista de espera",
        text: "Cupos, turnos, avisadores y asignación de mesa.",
        getState: () => "Atención al comensal",
        isOffered: ({ guestFlow }) => guestFlow,
      },
      {
        task: "loyalty",
        icon: Gift,
        title: "Fidelización",
        text: "Puntos, beneficios y reglas para clientes frecuentes.",
        getState: () => "Crecimiento",
        isOffered: ({ loyalty }) => loyalty,
      },
      {
        task: "aggregators",
        icon: Cable,
        title: "Agregadores",
        text: "Canales externos, mapeos y conciliación.",
        getState: () => "Integraciones",
        isOffered: ({ aggregators }) => aggregators,
      },
      {
        task: "catering",
        icon: PartyPopper,
        title: "Eventos y catering",
        text: "Cotizaciones, pedidos grandes y servicios programados.",
        getState: () => "Ventas especiales",
        isOffered: ({ catering }) => catering,
      },
      {
        task: "fiscal",
        icon: ReceiptText,
        title: "Fiscal, impuestos y propina",
        text: "Documento, proveedor, categorías tributarias y propina sugerida.",
        getState: () => "Requiere revisión profesional",
        isOffered: ({ fiscal }) => fiscal,
      },
      {
        task: "model",
        icon: SlidersHorizontal,
        title: "Ajustar capacidades",
        text: "Muestra u oculta herramientas según tu modelo de operación.",
        getState: () => "Personalización",
      },
    ],
  },
];
