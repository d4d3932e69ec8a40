/*
 * Shows the day's tasks as tiles and opens the page behind the one that is pressed. Each task
 * names its section, the right that it needs and a refusal; DailyTasks looks the right up and
 * hands TaskTile either an empty hindrance or that refusal. A task without its right stays in the
 * grid, disabled, with the reason in place of its description.
 */
import { BadgeDollarSign, ChefHat, type LucideIcon, NotebookPen, UtensilsCrossed } from "lucide-react";
import { TaskTile } from "./TaskTile";

/** The other pages, by the names that they have in the menu. */
export type HomeSection = "pos" | "orders" | "inventory" | "finances" | "admin";

/** What the profile in use may do. */
export interface HomeRights {
  canCreateOrders: boolean;
  canUseOperations: boolean;
  canManageMenu: boolean;
  canViewResults: boolean;
}

interface Task {
  section: HomeSection;
  icon: LucideIcon;
  label: string;
  description: string;
  isDaily?: boolean;
  /**
   * The name of the right, not its value, so the list can stay constant while the value is looked
   * up at each render. A name that HomeRights lacks doesn't compile.
   */
  right: keyof HomeRights;
  /** The text for somebody without the right to do it. */
  refusal: string;
}

/**
 * The tiles appear in this order. The section also serves as React key, so two tasks can't share
 * one.
 */
const tasks: readonly Task[] = [
  {
    section: "pos",
    icon: NotebookPen,
    label: "Tomar pedido",
    description: "Abre una comanda de mesa o registra un consumo ya entregado en caja.",
    isDaily: true,
    right: "canCreateOrders",
    refusal: "Tu perfil no puede crear comandas ni registrar cobros.",
  },
  {
    section: "orders",
    icon: ChefHat,
    label: "Abrir operación",
    description: "Gestiona mesas, cocina, cuentas y domicilios según tu función.",
    isDaily: true,
    right: "canUseOperations",
    refusal: "Tu perfil no tiene acceso a las colas operativas.",
  },
  {
    section: "inventory",
    icon: UtensilsCrossed,
    label: "Editar menú",
    description: "Organiza platos, bebidas, categorías, modificadores y disponibilidad.",
    right: "canManageMenu",
    refusal: "Tu perfil puede consultar pedidos, pero no editar el menú.",
  },
  {
    section: "finances",
    icon: BadgeDollarSign,
    label: "Caja y resultados",
    description: "Revisa cobros, jornadas, utilidad y desempeño del restaurante.",
    right: "canViewResults",
    refusal: "Los resultados están reservados para perfiles autorizados.",
  },
];

interface DailyTasksProps {
  rights: HomeRights;
  onNavigate(section: HomeSection): void;
}

/**
 * Section, right and refusal are taken out before the rest is spread into TaskTile. If
 * canManageMenu is false, "Editar menú" gets its refusal as hindrance and can't be pressed.
 */
export function DailyTasks({ rights, onNavigate }: DailyTasksProps) {
  return (
    <section aria-labelledby="restaurant-tasks" className="mt-2 flex flex-col gap-3">
      <div>
        <p className="text-muted text-small">Trabajo diario</p>
        <h2 id="restaurant-tasks" className="font-semibold text-title">
          ¿Qué necesitas hacer?
        </h2>
      </div>
      <div className="grid gap-3 md:grid-cols-2">
        {tasks.map(({ section, right, refusal, ...task }) => (
          <TaskTile
            key={section}
            {...task}
            hindrance={rights[right] ? "" : refusal}
            onOpen={() => onNavigate(section)}
          />
        ))}
      </div>
    </section>
  );
}
