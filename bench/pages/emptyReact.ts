import { createElement } from "react";
import { createRoot } from "react-dom/client";

/** Draws only a single character, or the photo that the address names. */
const photo = new URLSearchParams(location.search).get("photo");
const root = document.getElementById("root");
if (root) createRoot(root).render(photo ? createElement("img", { src: photo }) : ".");
