import { useMemo, useState } from "react";
import { hasSameContent } from "../../../core/rules/fingerprint";
import { type GastronomyProfile, normalizeGastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import { SOLD_OUT_REASON } from "../../../goods/menu/recipeAvailability";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { RestaurantTaskProps } from "../../settings/hub/restaurantHub";
import { DishField } from "../DishField";
import { listMenuItems } from "../menuItems";
import { ComboFields } from "./ComboFields";
import { DishFigures } from "./DishFigures";
import { GuestFacts } from "./GuestFacts";
import { LeaveEditsDialog } from "./LeaveEditsDialog";
import { openDish } from "./openedDish";
import { PriceRules } from "./PriceRules";
import { RecipeFields } from "./RecipeFields";
import { saveGastronomyProfile } from "./saveProfile";

export interface GastronomyEditorProps extends RestaurantTaskProps {
  /** The profile of the chosen dish. */
  profile: GastronomyProfile;
  /** Called with the profile as the cloud has saved it. */
  onSaved: (profile: GastronomyProfile) => void;
  onClose: () => void;
}

const TITLE = "Configuración gastronómica";

/** All that a restaurant says of a dish or drink: what it is made of and costs, and what guests read and pay. */
export default function GastronomyEditorDialog({ hub, profile: opened, onSaved, onClose }: GastronomyEditorProps) {
  const [kept, setKept] = useState(() => openDish(opened.productId, hub));
  const [profile, setProfile] = useState(kept);
  const [isSaving, setSaving] = useState(false);
  /** What somebody wants to do instead of saving. */
  const [leaving, setLeaving] = useState<{ goOn: () => void }>();
  const dishes = useMemo(() => listMenuItems(hub.products), [hub.products]);
  const dish = dishes.find(({ id }) => id === profile.productId);
  const change = (patch: Partial<GastronomyProfile>) =>
    setProfile((current) => normalizeGastronomyProfile({ ...current, ...patch }));
  const leave = (goOn: () => void) => {
    if (isSaving) return;
    if (hasSameContent(profile, kept)) goOn();
    else setLeaving({ goOn });
  };
  const open = (productId: string) => {
    const chosen = openDish(productId, hub);
    setKept(chosen);
    setProfile(chosen);
  };
  const save = async () => {
    if (isSaving) return;
    setSaving(true);
    const saved = await saveGastronomyProfile({ profile, before: kept }, hub);
    setSaving(false);
    if (!saved) return;
    setKept(saved);
    // What was typed after the press isn't saved yet, and stays.
    setProfile((current) => (current === profile ? saved : current));
    onSaved(saved);
  };
  const edit = { profile, change, dishes };
  return (
    <FormDialog
      title={TITLE}
      maxWidth="sm:max-w-3xl"
      mobileFull
      allowTouchScroll
      backLayerId="restaurant:gastronomy:editor"
      backLayerLabel={TITLE}
      backLayerPriority={940}
      cancelLabel="Cerrar"
      submitLabel="Guardar receta y menú"
      isSaving={isSaving}
      hideCloseButton={isSaving}
      onSubmit={save}
      onClose={() => leave(onClose)}
    >
      <DishField
        dishes={dishes}
        placeholder={profile.productId ? "Plato o bebida retirado" : "Selecciona"}
        required
        value={profile.productId}
        onChange={(productId) => productId !== profile.productId && leave(() => open(productId))}
      />
      <DishFigures hub={hub} profile={profile} dish={dish} />
      {/* Fields that another dish has left half typed aren't this one's. */}
      <div key={kept.productId} className="flex flex-col gap-4">
        <section aria-label="En el menú" className="grid gap-x-6 sm:grid-cols-2">
          <QuorviSwitch
            label="Disponible en menú"
            checked={profile.enabled}
            onChange={({ target }) => change({ enabled: target.checked })}
          />
          <QuorviSwitch
            label="Agotado / 86"
            checked={profile.manualSoldOut}
            onChange={({ target: { checked } }) =>
              change({ manualSoldOut: checked, soldOutReason: checked ? SOLD_OUT_REASON : "" })
            }
          />
        </section>
        <RecipeFields {...edit} hub={hub} dish={dish} />
        <GuestFacts {...edit} />
        <ComboFields {...edit} />
        <PriceRules {...edit} dish={dish} />
      </div>
      {leaving && (
        <LeaveEditsDialog
          name={dish?.name}
          onStay={() => setLeaving(undefined)}
          onLeave={() => {
            setLeaving(undefined);
            leaving.goOn();
          }}
        />
      )}
    </FormDialog>
  );
}
