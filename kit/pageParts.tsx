/*
 * Shows page heads and empty places in several combinations of their optional parts. Each of the
 * two components keeps the last action in its own state and displays it, so a click can be seen to
 * have arrived.
 */
import { Plus, RefreshCw, Ship, Wallet } from "lucide-react";
import { useState } from "react";
import { BackButton } from "../src/ui/controls/BackButton";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { EmptyPlace, showAll } from "../src/ui/EmptyPlace";
import { ActionsMenu } from "../src/ui/menu/ActionsMenu";
import { PageHead } from "../src/ui/PageHead";
import { Section } from "./Section";

export function PageHeads() {
  const [pressed, setPressed] = useState("");
  // One element placed in two heads. React mounts it separately in each, so the menus do not share
  // state, but both report into the same text.
  const menu = (
    <ActionsMenu
      id="kit:page"
      label="Más acciones"
      entries={[{ label: "Sincronizar", icon: RefreshCw, open: () => setPressed("sincronizar") }]}
    />
  );
  // The heads go from a short one to one with a back button and one with two buttons. Those last
  // two have no handler and leave the output unchanged.
  return (
    <Section title="Cabeceras de página">
      <PageHead icon={Wallet} title="Finanzas" text="Año en curso" actions={menu} />
      <PageHead
        over="Administración financiera"
        icon={Wallet}
        title="Deudas"
        back={<BackButton label="Volver a finanzas" onClick={() => setPressed("volver")} />}
        actions={menu}
      />
      <PageHead
        over="Operación internacional"
        icon={Ship}
        title="Importaciones"
        text="Lo que cuesta la mercancía cuando ya está aquí."
        actions={
          <>
            <QuorviSecondaryButton icon={RefreshCw}>Actualizar</QuorviSecondaryButton>
            <QuorviPrimaryButton className="grow">Nueva importación</QuorviPrimaryButton>
          </>
        }
      />
      <output aria-label="Acción de la cabecera" className="text-muted text-small">
        {pressed}
      </output>
    </Section>
  );
}

export function EmptyPlaces() {
  // Set by both places: the first passes its own label, icon and callback, while the second lets
  // showAll build the action around a callback.
  const [step, setStep] = useState("");
  return (
    <Section title="Lugares vacíos">
      <EmptyPlace
        title="Aún no hay productos"
        text="Lo que vendes empieza aquí."
        action={{ label: "Nuevo producto", icon: Plus, open: () => setStep("nuevo") }}
      />
      <EmptyPlace text="Ningún producto coincide." action={showAll(() => setStep("todo"))} />
      <output aria-label="Paso siguiente" className="text-muted text-small">
        {step}
      </output>
    </Section>
  );
}
