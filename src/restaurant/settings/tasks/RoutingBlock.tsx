/*
 * Assigns menu dishes to kitchen stations, by whole category or dish by dish. The routes are read
 * from the restaurant, and the lookups for names and routed dishes are derived from them on each
 * render. Edits of a category, a route or the list all end in one function that saves the complete
 * new list of routes. Local state holds only the search text and which dish is unfolded. A dish is
 * meant to have one route at most, and its product id serves as the key throughout.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { createSearchMatcher } from "../../../core/rules/search";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { FieldGrid, SettingsBlock } from "../../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import type { KitchenCourseId } from "../../kitchen/kitchenLines";
import type { ProductKitchenRoute } from "../../kitchen/kitchenRoutes";
import {
  addKitchenRoute,
  listRoutableProducts,
  listRoutedCategories,
  type RoutedCategory,
  readKitchenRoutes,
  routeCategory,
} from "../../kitchen/routeEdits";
import { type KitchenStation, readTrimmed } from "../../kitchen/stations";
import { DishField } from "../../menu/DishField";
import type { RestaurantTaskProps } from "../hub/restaurantHub";
import { AllergensField } from "./AllergensField";

/** Courses in the short words of a kitchen. */
const COURSES: readonly { value: KitchenCourseId; label: string }[] = [
  { value: "starter", label: "Entrada" },
  { value: "main", label: "Fuerte" },
  { value: "dessert", label: "Postre" },
  { value: "drink", label: "Bebida" },
  { value: "other", label: "Otro" },
];

/** With more dishes than this, people search for one. */
const MOST_IN_SIGHT = 12;

/**
 * The stations come from the caller, so this block and whatever else it draws can work with one
 * list.
 */
interface RoutingBlockProps extends RestaurantTaskProps {
  stations: readonly KitchenStation[];
}

/** Where each dish is prepared: first whole categories, then the dishes that go elsewhere. */
export function RoutingBlock({ hub, stations }: RoutingBlockProps) {
  // Holds a product id, or an empty string when all are folded. An index would not do: removing
  // the first route would move the open fold to its neighbour.
  const [openDish, setOpenDish] = useState("");
  const [search, setSearch] = useState("");
  const isFound = createSearchMatcher(search);
  const products = listRoutableProducts(hub.products);
  const routes = readKitchenRoutes(hub.restaurant, stations);
  // Used to offer only dishes without a route and to disable the button that adds one.
  const isRouted = new Set(routes.map(({ productId }) => productId));
  // Covers routable products only. A route whose product is not among them gets the fallback title
  // below.
  const names = new Map(products.map(({ id, name }) => [id, name]));
  const kitchen = { routes, products, stations };
  // Replaces the whole stored list, so callers pass all routes and not just the changed one.
  const change = (productKitchenRoutes: readonly ProductKitchenRoute[]) =>
    hub.updateRestaurant({ productKitchenRoutes });
  const add = () => {
    const added = addKitchenRoute(routes, products, stations);
    change(added);
    // The new route is expected at the end of the list, and its fold opens at once for editing. An
    // empty list leaves all folds closed.
    setOpenDish(added.at(-1)?.productId ?? "");
  };
  // The button for a new route is disabled once all products have one. That includes a menu with
  // no products, since every is true for an empty list.
  return (
    <SettingsBlock
      title="Enrutamiento del menú"
      text="Define estación, curso, tiempo y alertas de alergia antes de que llegue el ticket."
    >
      <p className="text-muted text-small">
        Elige quién prepara cada categoría. Después cambia solo los platos que van a otra estación.
      </p>
      {listRoutedCategories(hub.categories, kitchen).map((category) => (
        <CategoryRow
          key={category.id}
          category={category}
          stations={stations}
          onChange={(patch) => change(routeCategory(category, patch, kitchen))}
        />
      ))}
      <div className="flex flex-wrap items-center justify-between gap-3 border-line border-t pt-3">
        <h4 className="font-semibold">Plato por plato</h4>
        <QuorviSecondaryButton icon={Plus} disabled={products.every(({ id }) => isRouted.has(id))} onClick={add}>
          Asignar plato
        </QuorviSecondaryButton>
      </div>
      {routes.length === 0 && (
        <p className="text-muted">Sin rutas específicas. Los platos y bebidas llegarán a la primera estación.</p>
      )}
      {routes.length > MOST_IN_SIGHT && (
        <SearchInput label="Buscar plato" placeholder="Buscar plato" value={search} onSearch={setSearch} />
      )}
      {routes.map((route, index) => {
        // Routes that do not match the search return null here instead of being filtered out
        // beforehand, so the index still points into the full list. If only the route at index 7
        // matches, its edits must replace item 7, not item 0.
        const { productId } = route;
        // Such a route still gets a row, so it can be removed or given to another dish.
        const name = names.get(productId) ?? "Plato que ya no está";
        const isOpen = openDish === productId;
        // The open fold stays in view even if its name does not match, so a search does not take
        // away the fields somebody is editing.
        if (!isOpen && !isFound(name)) return null;
        return (
          <FoldedBlock
            key={productId}
            title={name}
            badge={`${stations.find(({ id }) => id === route.stationId)?.label} · ${route.prepMinutes} min`}
            isOpen={isOpen}
            onToggle={() => setOpenDish(isOpen ? "" : productId)}
          >
            <RouteFields
              route={route}
              position={index + 1}
              dishes={products.filter(({ id }) => id === productId || !isRouted.has(id))}
              stations={stations}
              onChange={(patch) => {
                // The merged route takes the same place in a copy of the list, so editing does not
                // reorder the rows.
                change(routes.with(index, { ...route, ...patch }));
                // A new dish changes both the row's key and the id that marks it as open. Without
                // this step the fold would close as soon as another dish was picked. Patches of
                // other fields carry no product id and skip it.
                if (patch.productId) setOpenDish(patch.productId);
              }}
              onRemove={() => change(routes.toSpliced(index, 1))}
            />
          </FoldedBlock>
        );
      })}
    </SettingsBlock>
  );
}

interface CategoryRowProps {
  category: RoutedCategory;
  stations: readonly KitchenStation[];
  /**
   * A category can set only the station and the course. Times, allergens and notes belong to the
   * single dish.
   */
  onChange: (patch: Partial<Pick<ProductKitchenRoute, "stationId" | "courseId">>) => void;
}

/**
 * Each select sends a patch with its own field alone, which routeCategory applies to the category.
 * The category name goes into the accessible names, because the visible labels repeat in all rows.
 * The count reads "1 plato" but "0 platos".
 */
function CategoryRow({ category, stations, onChange }: CategoryRowProps) {
  const { name, productIds, stationId, courseId } = category;
  return (
    <fieldset className="grid grid-cols-2 items-end gap-3 border-line border-t pt-3 sm:grid-cols-[1fr_11rem_9rem]">
      <legend className="sr-only">{name}</legend>
      <p aria-hidden className="flex flex-wrap items-baseline gap-x-2 max-sm:col-span-2 sm:self-center">
        <span className="font-medium">{name}</span>
        <span className="text-muted text-small tabular-nums">
          {productIds.length} {productIds.length === 1 ? "plato" : "platos"}
        </span>
      </p>
      <StationSelect
        name={`Estación de ${name}`}
        stations={stations}
        value={stationId}
        onChange={(id) => onChange({ stationId: id })}
      />
      <CourseSelect name={`Curso de ${name}`} value={courseId} onChange={(id) => onChange({ courseId: id })} />
    </fieldset>
  );
}

interface RouteFieldsProps {
  route: ProductKitchenRoute;
  /**
   * Counted from one, and used only to name the remove button for screen readers.
   */
  position: number;
  /** This one, and those without a route. */
  dishes: readonly InventoryProduct[];
  stations: readonly KitchenStation[];
  /**
   * Takes just the changed fields; the parent merges them into the route and saves the list.
   */
  onChange: (patch: Partial<ProductKitchenRoute>) => void;
  onRemove: () => void;
}

/**
 * Holds no state: a field reports its change at once and the new value returns through the route.
 * The dish can be swapped in place, keeping the station, course, minutes and alerts already set.
 * Minutes run from 1 to 180, and the limit of 180 characters for the note applies both to the
 * input and to the text read from it.
 */
function RouteFields({ route, position, dishes, stations, onChange, onRemove }: RouteFieldsProps) {
  return (
    <>
      <FieldGrid>
        <DishField dishes={dishes} value={route.productId} onChange={(productId) => onChange({ productId })} />
        <StationSelect
          name="Estación"
          stations={stations}
          value={route.stationId}
          onChange={(stationId) => onChange({ stationId })}
        />
        <CourseSelect name="Curso" value={route.courseId} onChange={(courseId) => onChange({ courseId })} />
        <BoundedNumberField
          label="Minutos"
          min={1}
          max={180}
          value={route.prepMinutes}
          onChange={(prepMinutes) => onChange({ prepMinutes })}
        />
      </FieldGrid>
      <AllergensField value={route.allergens} onChange={(allergens) => onChange({ allergens })} />
      <TypedTextField
        label="Alerta especial"
        placeholder="Ej. Evitar contaminación cruzada"
        maxLength={180}
        value={route.allergyNote}
        read={(typed) => readTrimmed(typed, 180)}
        onChange={(allergyNote) => onChange({ allergyNote })}
      />
      <QuorviSwitch
        label="Retener al crear"
        description="El curso esperará a que cocina lo dispare."
        checked={route.holdByDefault}
        onChange={({ target }) => onChange({ holdByDefault: target.checked })}
      />
      <QuorviSecondaryButton aria-label={`Quitar ruta de cocina ${position}`} onClick={onRemove} className="self-start">
        Quitar
      </QuorviSecondaryButton>
    </>
  );
}

interface StationSelectProps {
  name: string;
  stations: readonly KitchenStation[];
  value: string;
  onChange: (stationId: string) => void;
}

/**
 * The visible label is always the same, so the name must tell one select from another for screen
 * readers and in the modal title. Stations are shown by label but chosen by id, so renaming one
 * leaves the routes intact.
 */
function StationSelect({ name, stations, value, onChange }: StationSelectProps) {
  return (
    <LabelledField label="Estación">
      <QuorviSelect
        ariaLabel={name}
        modalTitle={name}
        placeholder="Varias"
        options={stations.map(({ id, label }) => ({ value: id, label }))}
        value={value}
        onChange={onChange}
      />
    </LabelledField>
  );
}

interface CourseSelectProps {
  name: string;
  /**
   * A plain string, wider than KitchenCourseId, so it may be a value that none of the courses has.
   */
  value: string;
  onChange: (courseId: KitchenCourseId) => void;
}

/**
 * The cast narrows the string from the select, whose options all come from COURSES. A course added
 * to the type must be added to that list too, or it cannot be chosen here.
 */
function CourseSelect({ name, value, onChange }: CourseSelectProps) {
  return (
    <LabelledField label="Curso">
      <QuorviSelect
        ariaLabel={name}
        modalTitle={name}
        placeholder="Varios"
        options={COURSES}
        value={value}
        onChange={(id) => onChange(id as KitchenCourseId)}
      />
    </LabelledField>
  );
}
