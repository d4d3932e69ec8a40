/*
 * Puts together the page where a restaurant looks after its menu: the list of dishes with cost and
 * availability, the waste form, and the time zone for prices. The hub supplies restaurant and
 * products, and the list is derived from them again when either changes. Editing and importing
 * happen in windows that load separately, and this section only remembers which one is open. The
 * search text belongs to the list alone, so typing doesn't render the rest of the page.
 */
import { FileUp, Plus } from "lucide-react";
import { Suspense, useMemo, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { createSearchMatcher } from "../../core/rules/search";
import { firstText } from "../../core/rules/text";
import type { GastronomyProfile } from "../../goods/menu/gastronomyProfile";
import { ChoiceSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { type DescribedDish, listDescribedDishes } from "./dishStates";
import { openDish } from "./editor/openedDish";
import { listIngredientGroups, listMenuItems } from "./menuItems";
import { SoldOutButton } from "./SoldOutButton";
import { WasteForm } from "./WasteForm";

/**
 * Both windows are rendered inside a Suspense without a fallback, so the page just stays as it is
 * while their code loads.
 */
const MenuImportDialog = lazyWindow(() => import("./MenuImportDialog"));
const GastronomyEditorDialog = lazyWindow(() => import("./editor/GastronomyEditorDialog"));

/**
 * Used when the restaurant has no time zone yet, and also the first choice in the list.
 */
const USUAL_TIME_ZONE = "America/Bogota";

const restaurantPriceTimeZones = [
  { value: USUAL_TIME_ZONE, label: "Colombia · America/Bogota" },
  { value: "America/Panama", label: "Panamá · America/Panama" },
  { value: "America/Lima", label: "Perú · America/Lima" },
  { value: "America/Mexico_City", label: "México · America/Mexico_City" },
];

/** More of them nobody looks through. */
const MANY_DISHES = 10;

/** What each dish is made of, costs and has left. */
export function RestaurantGastronomySection({ hub }: RestaurantTaskProps) {
  const { restaurant, products, updateRestaurant } = hub;
  // The profile in the editor, with undefined for a closed one. What the editor passes to
  // `onSaved` takes its place here, so saving a profile leaves the window open with that profile
  // in it.
  const [edited, setEdited] = useState<GastronomyProfile>();
  const [isImporting, setImporting] = useState(false);
  // Undefined for an empty menu, which disables the main button. Otherwise that button opens the
  // editor on this dish.
  const [first] = listMenuItems(products);
  // The main button and the cards both open the editor this way. The profile is taken from the hub
  // at the moment of the press.
  const edit = (productId: string) => setEdited(openDish(productId, hub));
  const timeZone = firstText(restaurant.timeZone, USUAL_TIME_ZONE);
  // A stored zone outside the list is added as an option under its own name. Without it the field
  // would hold a value that none of its options has, for example with "America/Santiago".
  const isKnownZone = restaurantPriceTimeZones.some(({ value }) => value === timeZone);
  return (
    <>
      <SettingsBlock
        title="Menú, recetas e insumos"
        text="Platos, bebidas, rendimientos, costos, existencias, combos, modificadores y precios por canal."
      >
        <p className="text-muted text-small">Aquí todo se guarda de inmediato.</p>
        <div className="flex flex-wrap gap-2 max-sm:flex-col">
          <QuorviPrimaryButton icon={Plus} disabled={!first} onClick={() => first && edit(first.id)}>
            Configurar plato o bebida
          </QuorviPrimaryButton>
          <QuorviSecondaryButton icon={FileUp} onClick={() => setImporting(true)}>
            Importar menú
          </QuorviSecondaryButton>
        </div>
        {listIngredientGroups(products).length === 0 && (
          <p className="rounded-control bg-warn-ground p-3 text-small text-warn">
            Configura primero tus grupos de insumos y sus existencias; aquí se usarán como ingredientes sin duplicar
            cantidades.
          </p>
        )}
        <DishList hub={hub} onEdit={edit} />
      </SettingsBlock>
      <WasteForm hub={hub} />
      <SettingsBlock
        title="Horario de los precios"
        text="Por esta hora empiezan y terminan las promociones y los menús."
      >
        <ChoiceSetting
          label="Zona horaria de precios y menús"
          options={[...restaurantPriceTimeZones, ...(isKnownZone ? [] : [{ value: timeZone, label: timeZone }])]}
          value={timeZone}
          onChange={(chosen) => updateRestaurant({ timeZone: chosen })}
        />
      </SettingsBlock>
      {isImporting && (
        <Suspense>
          <MenuImportDialog hub={hub} onClose={() => setImporting(false)} />
        </Suspense>
      )}
      {edited && (
        <Suspense>
          <GastronomyEditorDialog hub={hub} profile={edited} onSaved={setEdited} onClose={() => setEdited(undefined)} />
        </Suspense>
      )}
    </>
  );
}

interface DishListProps extends RestaurantTaskProps {
  onEdit: (productId: string) => void;
}

/**
 * Lists the dishes that have something to describe and narrows them by name. The hooks stand above
 * the early return for an empty list, because React needs them to run in the same order on each
 * render.
 */
function DishList({ hub, onEdit }: DishListProps) {
  const { restaurant, products } = hub;
  const [search, setSearch] = useState("");
  // Describing the dishes takes the whole inventory, so the result is kept while somebody types in
  // the search field.
  const dishes = useMemo(() => listDescribedDishes({ restaurant, inventory: products }), [restaurant, products]);
  const matches = createSearchMatcher(search);
  const shown = dishes.filter(({ name }) => matches(name));
  // This asks about all dishes and not the found ones, so a search without a match gets its own
  // message further down and keeps its field.
  if (dishes.length === 0) {
    // The advice to create dishes is left out if the menu has some already.
    const areThereAny = listMenuItems(products).length > 0;
    return (
      <EmptyPlace
        title="Aún no hay platos ni bebidas configurados."
        text={areThereAny ? "" : "Crea los primeros en la página «Menú», o importa tu carta."}
      />
    );
  }
  // The search field depends on the full count: it is missing with 10 dishes, there with 11, and
  // doesn't vanish when a search leaves only two.
  return (
    <>
      {dishes.length > MANY_DISHES && (
        <SearchInput
          label="Buscar plato o bebida"
          placeholder="Buscar plato o bebida"
          value={search}
          onSearch={setSearch}
        />
      )}
      {shown.length === 0 && <EmptyPlace title="No hay platos ni bebidas con ese nombre." />}
      <ul className="divide-y divide-line">
        {shown.map((dish) => (
          <DishCard key={dish.productId} dish={dish} hub={hub} onEdit={() => onEdit(dish.productId)} />
        ))}
      </ul>
    </>
  );
}

/**
 * `onEdit` takes no id, because the list has already bound it to this dish.
 */
interface DishCardProps extends RestaurantTaskProps {
  dish: DescribedDish;
  onEdit: () => void;
}

function DishCard({ dish, hub, onEdit }: DishCardProps) {
  // `isGone` only blocks the sold-out button. Such a dish can still be opened with the edit
  // button.
  const { name, text, isFine, isGone, cost } = dish;
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
      <div className="min-w-0 grow basis-48">
        <h4 className="font-semibold">{name}</h4>
        <p className={`text-small tabular-nums ${isFine ? "text-good" : "text-warn"}`}>{text}</p>
        <p className="text-muted text-small tabular-nums">Costo estimado: {formatMoney(cost)}</p>
      </div>
      <div className="flex gap-2 max-sm:w-full max-sm:*:grow">
        <SoldOutButton dish={dish} markDish={hub.markDish} isDisabled={isGone} />
        <QuorviSecondaryButton aria-label={`Editar ${name}`} onClick={onEdit}>
          Editar
        </QuorviSecondaryButton>
      </div>
    </li>
  );
}
