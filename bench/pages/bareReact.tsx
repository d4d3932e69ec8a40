import { useState } from "react";
import { createRoot } from "react-dom/client";

const GROUP_SIZE = 10;
const address = new URLSearchParams(location.search);
const [kept, drawn] = [Number(address.get("kept")), Number(address.get("drawn"))];

/** What React and the browser take by themselves: each letter or press draws so many elements anew, and leaves the others. */
function BarePage() {
  const [text, setText] = useState("");
  return (
    <>
      <input value={text} onChange={({ target }) => setText(target.value)} />
      <button type="button" onClick={() => setText(`${text}.`)}>
        Otra vez
      </button>
      <Elements key={text} count={drawn} />
      {others}
    </>
  );
}

function Elements({ count }: { count: number }) {
  const groups = Math.ceil(count / GROUP_SIZE);
  return Array.from({ length: groups }, (_, group) => (
    <section key={String(group)}>
      {Array.from({ length: Math.min(GROUP_SIZE, count - group * GROUP_SIZE) - 1 }, (_, place) => (
        <p key={String(place)}>Café de origen</p>
      ))}
    </section>
  ));
}

const others = <Elements count={kept} />;
const root = document.getElementById("root");
if (root) createRoot(root).render(<BarePage />);
