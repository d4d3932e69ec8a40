/*
 * Collects a name and a list of ingredients, then saves them as one group through `onCreate`.
 * Submitting checks the names, locks the form, turns the typed stock into numbers and waits for
 * the result. Success closes the dialog, while a failure shows a message and unlocks the form with
 * its entries intact. The fields and buttons are disabled while saving, and the dialog can't be
 * closed then.
 */
import { Plus, X } from "lucide-react";
import { useRef, useState } from "react";
import { drawRandomCharacters, generateShortId } from "../../../core/rules/codes";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { SupplyGroup } from "../productForm";

/**
 * Applies to the name of the group and to that of each ingredient.
 */
const MAX_NAME_LENGTH = 150;
const MAX_INGREDIENTS = 50;

interface QuickCreateProps {
  /** Resolves once the group is saved. Rejects with "inventory-duplicate-name" if another group has the name. */
  onCreate: (group: SupplyGroup) => Promise<unknown>;
  onClose: () => void;
}

/**
 * A row as it is typed. The stock remains text until the form is submitted, so an unfinished
 * number isn't changed under the person's hands.
 */
interface TypedIngredient {
  id: string;
  name: string;
  stock: string;
}

/**
 * The id ties edits to their row and serves as its key while names are still empty or alike. It is
 * saved with the ingredient.
 */
const createIngredient = (): TypedIngredient => ({ id: generateShortId(), name: "", stock: "" });

/**
 * Creates a restaurant's first preparation while somebody writes the recipe of a dish. It asks for the name, and for
 * the stock of each ingredient.
 */
export default function RestaurantIngredientQuickCreateModal({ onCreate, onClose }: QuickCreateProps) {
  /** The id stays the same for all attempts. With a new one, the name would seem to be taken by the attempt before. */
  const [id] = useState(() => drawRandomCharacters(20));
  const [name, setName] = useState("");
  // Starts with one empty row. The last row can't be removed, so a group has at least one
  // ingredient.
  const [ingredients, setIngredients] = useState(() => [createIngredient()]);
  const [error, setError] = useState("");
  const [isSaving, setIsSaving] = useState(false);
  // A ref changes at once, whereas `isSaving` takes effect with the next render. Without it, a
  // quick second submit could call `onCreate` twice.
  const isSubmitted = useRef(false);

  const submit = async () => {
    if (isSubmitted.current) return;
    // Names made of spaces count as missing. This comes before the lock is set, so the person can
    // fill in the rest and submit again.
    if (!name.trim() || ingredients.some((ingredient) => !ingredient.name.trim())) {
      return setError("Completa el nombre de la preparacion y de cada insumo.");
    }
    isSubmitted.current = true;
    setIsSaving(true);
    setError("");
    // Keeps the id and name of each row and replaces the typed stock with a number: "2.5" becomes
    // 2.5, and an empty field becomes 0.
    const componentItems = ingredients.map(({ stock, ...ingredient }) => ({
      ...ingredient,
      stock: Number(stock) || 0,
    }));
    try {
      await onCreate({ id, name: name.trim(), componentItems });
      onClose();
    } catch (failure) {
      // The lock is released only on failure. After a success it stays set, so nothing more is
      // sent while the dialog goes away.
      setError(describeFailure(failure));
      setIsSaving(false);
      isSubmitted.current = false;
    }
  };
  // Replaces only the row with this id, and in it only the given fields. Typing a stock leaves the
  // name as it is.
  const type = (id: string, fields: Partial<TypedIngredient>) =>
    setIngredients(ingredients.map((each) => (each.id === id ? { ...each, ...fields } : each)));
  return (
    <FormDialog
      tellsFaults
      title="Nuevo ingrediente o preparacion"
      backLayerPriority={990}
      maxWidth="sm:max-w-md"
      submitLabel="Guardar y relacionar"
      isSaving={isSaving}
      fault={error}
      hideCloseButton={isSaving}
      onSubmit={submit}
      onClose={() => !isSaving && onClose()}
    >
      <p className="text-muted text-small">
        Reúne tus insumos en un grupo, con lo que hay hoy de cada uno. Cuánto consume el plato se define después.
      </p>
      <QuorviTextField
        label="Nombre"
        placeholder="Ej. Despensa"
        required
        autoFocus
        autoComplete="off"
        maxLength={MAX_NAME_LENGTH}
        disabled={isSaving}
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      <ul className="flex flex-col gap-3">
        {ingredients.map((ingredient) => (
          <li key={ingredient.id} className="quorvi-field-row grid grid-cols-[1fr_6rem_auto] gap-2">
            <QuorviTextField
              label="Insumo"
              placeholder="Ej. Papa (kg)"
              required
              autoComplete="off"
              maxLength={MAX_NAME_LENGTH}
              disabled={isSaving}
              value={ingredient.name}
              onChange={({ target }) => type(ingredient.id, { name: target.value })}
            />
            <QuorviNumberField
              label="Cantidad"
              allowDecimal
              isCount
              disabled={isSaving}
              value={ingredient.stock}
              onChange={({ target }) => type(ingredient.id, { stock: target.value })}
            />
            <QuorviSecondaryButton
              icon={X}
              title="Quitar insumo"
              aria-label="Quitar insumo"
              disabled={isSaving || ingredients.length === 1}
              onClick={() => setIngredients(ingredients.filter((each) => each !== ingredient))}
              className="w-11 px-0"
            />
          </li>
        ))}
      </ul>
      <QuorviSecondaryButton
        icon={Plus}
        disabled={isSaving || ingredients.length >= MAX_INGREDIENTS}
        onClick={() => setIngredients([...ingredients, createIngredient()])}
      >
        Agregar insumo
      </QuorviSecondaryButton>
    </FormDialog>
  );
}

/**
 * Compares the error's message with a fixed code, so `onCreate` must reject with an Error that has
 * exactly this message. Anything else gets the general text about the connection.
 */
function describeFailure(failure: unknown): string {
  return failure instanceof Error && failure.message === "inventory-duplicate-name"
    ? "Ya existe un ingrediente o preparacion con ese nombre."
    : "No se pudo guardar el insumo. Revisa la conexion y vuelve a intentar.";
}
