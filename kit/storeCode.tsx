/*
 * Lets a piece of HTML with its own script be edited and run on the same page. The text lives in
 * one state that feeds both the textarea and the frame, so each keystroke hands new code to the
 * frame. The address field is uncontrolled and keeps its own value.
 */
import { useState } from "react";
import { StoreCodeFrame } from "../src/online-store/storefront/StoreCodeFrame";
import { Section } from "./Section";

/**
 * Works out one gallon for each 10 square meters, rounded up: 20 gives 2 and 21 gives 3. The last
 * call fills in the result before anything is typed.
 */
const EXAMPLE = `<h2>¿Cuánta pintura necesitas?</h2>
<label>Metros cuadrados <input type="number" min="1" value="20"></label>
<p><output></output></p>
<script>
  const [field] = document.getElementsByTagName("input");
  const show = () => { document.querySelector("output").textContent = Math.ceil(field.value / 10) + " galones"; };
  field.addEventListener("input", show);
  show();
</script>`;

/** An owner's own code beside a field in which a buyer types. */
export function StoreCode() {
  const [code, setCode] = useState(EXAMPLE);
  return (
    <Section title="Función programada">
      <label>
        Código
        <textarea value={code} onChange={(event) => setCode(event.target.value)} className="block w-full" />
      </label>
      <label>
        Dirección de entrega
        <input className="block w-full" />
      </label>
      <StoreCodeFrame code={code} height={300} title="Función de la tienda" />
      <p>Después de la función</p>
    </Section>
  );
}
