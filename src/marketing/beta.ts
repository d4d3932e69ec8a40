/*
 * Builds the beta invitation as one HTML string while the module loads, so the fixed texts, icons
 * and deployment settings are combined once and later mounts reuse the result. The lists of steps
 * and questions are turned into markup inside the template, and the addresses from the settings
 * pass through escapeLandingText on the way. The year stays a placeholder, because QuorviBetaPage
 * fills it in at mount time. That code also finds the page by the class of the main element and
 * the year line as a direct child of the footer, so these names and this nesting must change
 * together.
 */
import { playTestUrl, supportEmail, testersGroupEmail, testersGroupUrl } from "../core/settings/deploymentSettings";
import { brandMark } from "./brandMark";
import { icon } from "./icons";
import { escapeLandingText } from "./landingMarkup";

/**
 * Returns several attributes, not just an address, and so belongs inside an opening anchor tag.
 * The address is escaped because a bare double quote in it would end the href value early. A link
 * opened in a new tab gets noopener, which denies that page a handle on this window, and
 * noreferrer, which leaves out the referring address.
 */
const newTab = (address: string) => `href="${escapeLandingText(address)}" target="_blank" rel="noopener noreferrer"`;

/**
 * The order here is the order on the page, and the number comes from the index: index 0 gives 01
 * and index 2 gives 03. The zero is literal text, so a tenth entry would read 010. The first two
 * entries must stay in front, since the section's introduction speaks of the first two steps and
 * the guided cards below repeat them as 1 and 2. The 14 days of the last entry also appear in the
 * commitment heading.
 */
const STEPS = [
  {
    title: "Únete al grupo",
    text: "Google necesita reconocer tu cuenta como parte del programa privado de pruebas.",
  },
  {
    title: "Acepta la beta",
    text: "Abre la página de acceso de Google Play y pulsa “Convertirme en tester”.",
  },
  {
    title: "Instálala y pruébala",
    text: "Descarga Quorvi desde Play Store y úsala con normalidad durante 14 días.",
  },
];

/**
 * Titles and answers go into the markup as they stand, without escaping, so a literal ampersand or
 * angle bracket must be written here as an entity. The entries are joined with an empty string,
 * because an array placed directly in a template would show commas between the articles. The last
 * answer refers to the two guided steps, so it depends on their number.
 */
const QUESTIONS = [
  {
    question: "¿Por qué debo unirme al grupo?",
    answer:
      "Google Play exige que una prueba cerrada controle quién puede entrar. Con el grupo te registras por tu cuenta, sin enviar antes tu correo.",
  },
  {
    question: "¿Tengo que dejar una reseña?",
    answer:
      "No. Solo te pedimos uso real y comentarios sinceros. Las pruebas cerradas reciben comentarios privados y no necesitan una calificación pública.",
  },
  {
    question: "¿Y si Play dice que la app no está disponible?",
    answer:
      "Revisa que usaste la misma cuenta de Google en los dos pasos. Si la versión sigue en revisión, inténtalo de nuevo cuando te avisemos que fue aprobada.",
  },
];

/** The whole invitation, from top to bottom. */
export default `
<main class="quorvi-beta">
  <nav class="page-header" aria-label="Navegación del programa beta">
    <a class="brand" href="/" aria-label="Volver al inicio de Quorvi">${brandMark}<span>Quorvi<small>Programa Beta</small></span></a>
    <a class="quiet-link" href="/">Conocer Quorvi${icon("arrowRight", 18)}</a>
  </nav>

  <section class="beta-hero">
    <div>
      <p class="eyebrow">${icon("sparkles", 16)}Acceso anticipado oficial</p>
      <h1>Prueba Quorvi antes que nadie</h1>
      <p class="lead">Únete al grupo de pruebas, instala la aplicación directamente desde Google Play y ayúdanos a hacerla mejor para los negocios.</p>
      <p class="beta-hero__actions">
        <a class="button button--primary" ${newTab(testersGroupUrl)} aria-label="Paso 1: unirme al grupo Quorvi Beta en Google Groups">${icon("users", 18)}Unirme a Quorvi Beta${icon("externalLink", 16)}</a>
        <a class="quiet-link" href="#como-funciona">Ver cómo funciona${icon("arrowDown", 18)}</a>
      </p>
      <ul class="proofs" aria-label="Características del programa beta">
        <li>${icon("check", 16)}Registro automático</li>
        <li>${icon("check", 16)}Sin costo</li>
        <li>${icon("check", 16)}Comentarios privados</li>
      </ul>
    </div>
    <div class="pass" role="group" aria-label="Pase digital del programa beta">
      <p class="pass__top">Quorvi / Early access${icon("badgeCheck", 20)}</p>
      <p class="pass__name">${brandMark}<b>Beta Tester</b>Acceso mediante Google Play</p>
      <p class="pass__row"><span>Canal</span>Prueba cerrada</p>
      <p class="pass__bottom"><span>QV / BETA</span>2026</p>
    </div>
  </section>

  <section id="como-funciona">
    <p class="eyebrow">Cómo funciona</p>
    <h2>Tu acceso queda listo en minutos</h2>
    <p>Haz los dos primeros pasos con la misma cuenta que usa Play Store.</p>
    <ol class="steps">${STEPS.map(({ title, text }, step) => `<li><span>0${step + 1}</span><h3>${title}</h3><p>${text}</p></li>`).join("")}</ol>
  </section>

  <section aria-labelledby="beta-access-title">
    <p class="eyebrow">Acceso guiado</p>
    <h2 id="beta-access-title">Completa los dos pasos en orden</h2>
    <p>No tienes que enviar tu correo ni esperar a que alguien te apruebe.</p>
    <div class="access">
      <article>
        <span class="access__number">1</span>${icon("users", 24)}
        <h3>Únete al grupo oficial</h3>
        <p>Inicia sesión en Google y pulsa <b>Unirme al grupo</b>. Quedas inscrito automáticamente.</p>
        <a class="button button--primary" ${newTab(testersGroupUrl)} aria-label="Abrir el grupo oficial Quorvi Beta">Abrir grupo de testers${icon("externalLink", 16)}</a>
        <small>${escapeLandingText(testersGroupEmail)}</small>
      </article>
      <span class="access__arrow">${icon("arrowRight", 24)}</span>
      <article>
        <span class="access__number">2</span>${icon("play", 24)}
        <h3>Activa el acceso en Play</h3>
        <p>Con la misma cuenta, pulsa <b>Convertirme en tester</b> y luego descarga la aplicación.</p>
        <a class="button button--primary" ${newTab(playTestUrl)} aria-label="Abrir el registro de Quorvi Beta en Google Play">Continuar a Google Play${icon("externalLink", 16)}</a>
        <small>El enlace se habilita cuando Google aprueba la versión.</small>
      </article>
    </div>
    <p class="notice">${icon("shieldCheck", 22)}<span><b>Usa siempre la misma cuenta de Google.</b> Debe ser la cuenta activa de Play Store en tu celular Android.</span></p>
  </section>

  <section class="commitment">
    ${icon("calendarDays", 28)}
    <div>
      <p class="eyebrow">Tu compromiso</p>
      <h2>14 días para construir algo mejor</h2>
      <p>Sigue inscrito y usa Quorvi como una aplicación de verdad. Explora el inventario, las ventas, los clientes, los pedidos, el catálogo y las finanzas, y cuéntanos qué podría mejorar.</p>
      <a class="button" href="mailto:${escapeLandingText(supportEmail)}?subject=Comentarios%20Quorvi%20Beta">${icon("mail", 18)}Enviar comentarios</a>
    </div>
  </section>

  <section aria-labelledby="beta-faq-title">
    <h2 id="beta-faq-title">Preguntas frecuentes</h2>
    <div class="questions">${QUESTIONS.map(({ question, answer }) => `<article>${icon("circleQuestionMark", 20)}<h3>${question}</h3><p>${answer}</p></article>`).join("")}</div>
  </section>

  <footer class="quorvi-beta-footer">
    <a class="brand" href="/" aria-label="Volver al inicio de Quorvi">${brandMark}<span>Quorvi</span></a>
    <nav aria-label="Enlaces del sitio"><a href="/">Inicio</a><a href="/privacidad">Privacidad</a><a href="mailto:${escapeLandingText(supportEmail)}">Soporte</a></nav>
    <small>© {{QUORVI_BETA_YEAR}} Quorvi. Programa de pruebas.</small>
  </footer>
</main>`;
