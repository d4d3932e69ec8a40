/*
 * Supplies the top bar of the home page and, separately, inert templates for its mobile menu. Both
 * end up inside the main element, which is what bindMobileMenu receives.
 */
import "./header.css";
import { brandMark } from "../brandMark";
import { icon } from "../icons";

/**
 * The button starts with the closed state written out: collapsed, labelled for opening, and with
 * the same icon and size as the template for that state. These must agree, or the button would
 * look different after the menu has been opened and closed.
 */
export const header = `
<header class="quorvi-landing-nav">
  <a class="brand" href="/" aria-label="Quorvi, inicio">${brandMark}<span>Quorvi</span></a>
  <nav class="quorvi-landing-nav__sections" aria-label="Navegación principal">
    <a href="#funciones">Funciones</a>
    <a href="#importar-catalogo">Importar catálogo</a>
    <a href="#restaurantes">Restaurantes</a>
    <a href="#descargas">Descargas</a>
  </nav>
  <div class="quorvi-landing-nav__actions">
    <a href="/login">Iniciar sesión</a>
    <a class="button button--primary" href="#descargas">${icon("download", 18)}Descargar</a>
  </div>
  <button type="button" class="quorvi-landing-nav__menu" aria-label="Abrir menú" aria-expanded="false">${icon("menu", 24)}</button>
</header>`;

/** The parts of the mobile menu, which are copied from here when it opens and closes. */
export const menuTemplates = `
<template data-landing-mobile-menu>
  <nav class="quorvi-landing-nav__mobile" aria-label="Navegación móvil">
    <a href="#funciones">Funciones</a>
    <a href="#importar-catalogo">Importar catálogo</a>
    <a href="#restaurantes">Restaurantes</a>
    <a href="#por-que">Por qué Quorvi</a>
    <a href="#descargas">Descargas</a>
    <a href="/login">Iniciar sesión${icon("arrowRight", 18)}</a>
  </nav>
</template>
<template data-landing-menu-open>${icon("menu", 24)}</template>
<template data-landing-menu-close>${icon("x", 24)}</template>`;
