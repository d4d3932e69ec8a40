/*
 * Shows one card for each menu schedule of the restaurant, where its hours, its categories and
 * whether it is offered are set. A card holds no draft of its schedule: a change goes up as a
 * patch, is merged into the full list and handed to the hub, and what the cards show is read from
 * the hub's restaurant again at the next render. Only whether the category block is unfolded is
 * kept here, card by card.
 */
import { useState } from "react";
import type { CatalogCategory } from "../../../goods/model/catalogCategories";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import type { RestaurantTaskProps } from "../hub/restaurantHub";
import { getEditedMenuSchedules, MOST_CATEGORIES, type RestaurantMenuSchedule } from "../openingHours";
import { TimeField } from "./TimeField";

/** When guests are offered which categories of the menu. */
export function SchedulesTask({ hub: { restaurant, updateRestaurant, categories } }: RestaurantTaskProps) {
  // Rows and saving share this one list, so what is edited is also what is stored.
  const schedules = getEditedMenuSchedules(restaurant.menuSchedules);
  // Replaces the whole list, since a patch for one schedule has to travel with its neighbours. An
  // id that matches none leaves the schedules as they were, though the list is still handed over.
  const change = (id: string, patch: Partial<RestaurantMenuSchedule>) =>
    updateRestaurant({
      menuSchedules: schedules.map((schedule) => (schedule.id === id ? { ...schedule, ...patch } : schedule)),
    });
  return (
    <SettingsBlock
      title="Menús por horario"
      text="Define cuándo se ofrece desayuno, almuerzo o cena y qué categorías pertenecen a cada menú."
    >
      {schedules.map((schedule) => (
        <ScheduleCard
          key={schedule.id}
          schedule={schedule}
          categories={categories}
          onChange={(patch) => change(schedule.id, patch)}
        />
      ))}
    </SettingsBlock>
  );
}

interface ScheduleCardProps {
  schedule: RestaurantMenuSchedule;
  categories: readonly CatalogCategory[];
  onChange: (patch: Partial<RestaurantMenuSchedule>) => void;
}

function ScheduleCard({ schedule, categories, onChange }: ScheduleCardProps) {
  const { label, enabled, start, end, categoryIds } = schedule;
  const [isFoldOpen, setFoldOpen] = useState(false);
  const toggleCategory = (id: string, isChosen: boolean) => {
    // Taking the id out first keeps it from being listed twice when it is ticked.
    const others = categoryIds.filter((chosen) => chosen !== id);
    // A new id goes to the end and the cut keeps the front, so with MOST_CATEGORIES already chosen
    // the new one is dropped. Unticking the last one leaves an empty list, which the card presents
    // as all categories.
    onChange({ categoryIds: isChosen ? [...others, id].slice(0, MOST_CATEGORIES) : others });
  };
  return (
    <fieldset className="flex flex-col gap-3 border-line border-t pt-3">
      <legend className="sr-only">{label}</legend>
      <div className="grid grid-cols-2 items-center gap-3 sm:grid-cols-[1fr_8rem_8rem]">
        <QuorviCheckbox
          label={label}
          checked={enabled}
          onChange={({ target }) => onChange({ enabled: target.checked })}
          className="max-sm:col-span-2"
        />
        <TimeField name={`Inicio ${label}`} value={start} onChange={(time) => onChange({ start: time })} />
        <TimeField name={`Fin ${label}`} value={end} onChange={(time) => onChange({ end: time })} />
      </div>
      <FoldedBlock
        title={`Categorías · ${categoryIds.length || "Todas"}`}
        isOpen={isFoldOpen}
        onToggle={() => setFoldOpen((isOpen) => !isOpen)}
      >
        {categories.length === 0 && <p className="text-muted">Crea categorías en el menú digital para asignarlas.</p>}
        <div className="grid gap-x-3 sm:grid-cols-2">
          {categories.map(({ id, name }) => (
            <QuorviCheckbox
              key={id}
              label={name || id}
              checked={categoryIds.includes(id)}
              onChange={({ target }) => toggleCategory(id, target.checked)}
            />
          ))}
        </div>
        <p className="text-muted text-small">Sin selección se muestran todas.</p>
      </FoldedBlock>
    </fieldset>
  );
}
