import { Plus } from "lucide-react";
import { Suspense, useState } from "react";
import {
  type GastronomyProfile,
  getProductGastronomyProfile,
  listGastronomyProfiles,
} from "../../goods/menu/gastronomyProfile";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { listMenuItems } from "./menuItems";

const GastronomyEditorDialog = lazyWindow(() => import("./editor/GastronomyEditorDialog"));

/** What each dish is made of, costs and has left. */
export function RestaurantGastronomySection({ hub }: RestaurantTaskProps) {
  const [edited, setEdited] = useState<GastronomyProfile>();
  const dishes = listMenuItems(hub.products);
  const profiles = listGastronomyProfiles(hub.restaurant);
  const edit = (productId: string) => setEdited(getProductGastronomyProfile(hub.restaurant, productId));
  const [first] = dishes;
  return (
    <SettingsBlock
      title="Menú, recetas e insumos"
      text="Platos, bebidas, rendimientos, costos, existencias, combos, modificadores y precios por canal."
    >
      <QuorviPrimaryButton icon={Plus} disabled={!first} onClick={() => first && edit(first.id)} className="self-start">
        Configurar plato o bebida
      </QuorviPrimaryButton>
      {profiles.length === 0 && <EmptyPlace title="Aún no hay platos ni bebidas configurados." />}
      <ul className="divide-y divide-line">
        {profiles.map(({ productId }) => (
          <li key={productId} className="flex items-center justify-between gap-3 py-2">
            {dishes.find(({ id }) => id === productId)?.name ?? "Plato o bebida retirado"}
            <QuorviSecondaryButton onClick={() => edit(productId)}>Editar</QuorviSecondaryButton>
          </li>
        ))}
      </ul>
      {edited && (
        <Suspense>
          <GastronomyEditorDialog hub={hub} profile={edited} onSaved={setEdited} onClose={() => setEdited(undefined)} />
        </Suspense>
      )}
    </SettingsBlock>
  );
}
