/*
 * Offers a wizard for the kind of business and turns the answer into changes to the settings
 * draft. The wizard reports a choice, chooseBusinessOptions combines it with the current values,
 * and the result goes to the form's change function. Nothing is saved at that point, which is why
 * the notification asks the user to save.
 */
import { Suspense, useState } from "react";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { type BusinessChoice, type BusinessValues, chooseBusinessOptions } from "./businessOptions";

const BusinessProfileWizard = lazyWindow(() => import("../businessProfile/BusinessProfileWizard"));

/** Asks for the kind of business and adapts the settings to it. */
export function BusinessProfileBlock(props: SettingsSectionProps<BusinessValues>) {
  const { values, change, restaurantMode, showNotification } = props;
  const [isOpen, setIsOpen] = useState(false);
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);

  // The order matters. If computing or applying the options throws, the wizard stays open with the
  // user's answers and no success message appears.
  const apply = (choice: BusinessChoice) => {
    try {
      change(chooseBusinessOptions(values, choice));
      setIsOpen(false);
      showNotification("Opciones aplicadas. Guarda la configuración para confirmar los cambios.");
    } catch (error) {
      // Anything thrown that isn't an Error, or an Error with an empty message, falls through to
      // the general text.
      showNotification((error instanceof Error && error.message) || "No pudimos aplicar estas opciones.", "error");
    }
  };

  // The wizard is mounted only while it is open, so each opening starts from the current values.
  return (
    <SettingsBlock
      title={say("Una experiencia hecha para tu negocio", "Una operación hecha para tu restaurante")}
      text={say(
        "Decide qué herramientas necesitas. Lo que desactives deja de aparecer sin eliminar tus datos.",
        "Decide qué herramientas necesita el equipo. Lo que desactives deja de aparecer sin eliminar pedidos ni configuración.",
      )}
    >
      <QuorviSecondaryButton onClick={() => setIsOpen(true)} className="self-start">
        {say("Ajusta las opciones para tu tipo de negocio", "Ajustar herramientas del restaurante")}
      </QuorviSecondaryButton>
      {isOpen && (
        <Suspense fallback={null}>
          <BusinessProfileWizard isOpen store={{ ...values }} onClose={() => setIsOpen(false)} onComplete={apply} />
        </Suspense>
      )}
    </SettingsBlock>
  );
}
