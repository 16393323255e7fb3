/*
 * German texts for asking leave to collect anonymous analytics, and for what follows a yes or a
 * no.
 */
import type english from './en';

/**
 * Some texts carry markup: the facts are bare li elements that need a list around them, and strong
 * marks the key phrases. findFlaw wants the same tags as in English, each as often, while
 * satisfies does the like for the keys at compile time.
 */
export default {
  CONSENT_REASONS_FACTS:
    '<li>Wir verwenden keine Tracking-Cookies</li><li>Wir verkaufen keine Werbung</li><li>Wir verkaufen keine Nutzerdaten</li>',
  CONSENT_REASONS_FACT_SUMMARY:
    'Kovra verwendet nur <strong>anonyme Analysedaten</strong>, die uns helfen, unsere Dienste zu schützen und zu verbessern.',
  CONSENT_REASONS_THANKS: 'Danke, dass du uns hilfst, Kovra besser zu machen.',
  CONSENT_CTA_ACCEPT: 'Anonyme Analyse erlauben',
  CONSENT_CTA_REJECT: 'Ablehnen',
  CONSENT_TITLE: 'Deine Privatsphäre ist uns wichtig',
  CONSENT_REJECTION_INTRO:
    'Wir respektieren deine Entscheidung. Deine Privatsphäre ist uns wichtig. Alle Analysedaten bleiben streng anonymisiert.',
  CONSENT_REJECTION_SAFETY:
    'Trotzdem müssen wir unsere Dienste vor Bots, Dieben, Scrapern, DDoS-Angriffen und anderen Bedrohungen schützen.',
  CONSENT_REJECTION_LOGIN:
    '<strong>Um Kovra kostenlos und ohne Analyse zu nutzen, musst du angemeldet sein.</strong> Nur so bleiben unsere Dienste gut für alle und Kovra sicher.',
  CONSENT_REJECTION_THANKS: 'Danke für dein Verständnis.',
  CONSENT_DECIDED_TO_ALLOW: 'Du hast die anonyme Analyse erlaubt.',
  CONSENT_DECIDED_TO_REJECT: 'Du hast die anonyme Analyse abgelehnt.',
  CONSENT_CTA_OK: 'OK',
  CONSENT_CTA_CHANGE_SETTING: 'Einstellungen ändern',
} satisfies Record<keyof typeof english, string>;
