/**
 * English texts for asking leave to collect anonymous analytics, and the reference for the
 * translations. The facts are li elements without a list of their own, so whatever shows them must
 * supply it and render markup. A tag added or dropped here makes every translation that lacks the
 * same change fail the check in findFlaw.
 */
export default {
  CONSENT_REASONS_FACTS:
    '<li>We use no tracking cookies</li><li>We sell no advertisements</li><li>We sell no user data</li>',
  CONSENT_REASONS_FACT_SUMMARY:
    'Kovra uses only <strong>anonymous analytics</strong> data, which helps us protect and improve our services.',
  CONSENT_REASONS_THANKS: 'Thank you for helping us make Kovra better.',
  CONSENT_CTA_ACCEPT: 'Allow anonymous analytics',
  CONSENT_CTA_REJECT: 'Reject',
  CONSENT_TITLE: 'We value your privacy',
  CONSENT_REJECTION_INTRO:
    'We respect your decision. Your privacy matters to us. All analytics data stays strictly anonymized.',
  CONSENT_REJECTION_SAFETY:
    'Still, we have to protect our services from bots, thieves, scrapers, DDoS attacks and other threats.',
  CONSENT_REJECTION_LOGIN:
    '<strong>To use Kovra free of charge and without analytics, you need to be logged in.</strong> This is the only way to keep our services good for everyone and Kovra safe.',
  CONSENT_REJECTION_THANKS: 'Thank you for your understanding.',
  CONSENT_DECIDED_TO_ALLOW: 'You have allowed anonymous analytics.',
  CONSENT_DECIDED_TO_REJECT: 'You have rejected anonymous analytics.',
  CONSENT_CTA_OK: 'Ok',
  CONSENT_CTA_CHANGE_SETTING: 'Change settings',
};
