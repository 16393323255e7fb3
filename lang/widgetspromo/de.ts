/*
 * Supplies the German texts of the page that explains the Kovra widgets. They split into three
 * guides, for the iOS home screen, the iOS lock screen and the Android home screen, plus a few
 * headings without a platform in their key. A guide is a run of numbered steps with a title and a
 * description: eight for the iOS home screen, six for the lock screen and six for Android. The
 * English table is imported as a type, so it adds nothing at run time and serves to check the
 * keys.
 */
import type english from './en';

/**
 * Titles and descriptions belong together and cannot be reworded alone. The first iOS home step
 * reads on from "Entsperre dein iPhone" to "und gehe zu dem Home-Bildschirm", and "Es öffnet" in
 * the third refers to the plus sign in its title. Step numbers are part of the keys, so inserting
 * a step means renumbering the later ones in the English table too. Button names in German quotes,
 * such as „Fertig“ and „Anpassen“, stand for what the phone itself shows. The closing satisfies
 * clause reports a missing English key but not a wrong order or wording.
 */
export default {
  WIDGETS_PLUGIN_TITLE: 'Kovra-Widgets',
  WIDGETS_PHONES_ONLY: 'Widgets gibt es in der Kovra-App für iPhone und Android.',
  WIDGETS_FAMILIES_TITLE: 'Arten von Widgets',
  WIDGETS_SETTINGS_TITLE: 'Einstellungen der Widgets',
  WIDGETS_STEPBYSTEP_TITLE: 'Schritt für Schritt',
  WIDGETS_IOS_SWITCH_HOME_BTN: 'Home-Bildschirm',
  WIDGETS_IOS_SWITCH_LOCKSCREEN_BTN: 'Sperrbildschirm',
  WIDGETS_IOS_HOME_TITLE: 'Widgets für den Home-Bildschirm',
  WIDGETS_IOS_HOME_SUBTITLE:
    'Lege ein Widget mit der Wettervorhersage auf deinen Home-Bildschirm und sei auf jedes Wetter vorbereitet!',
  WIDGETS_IOS_HOME_FORECAST_TITLE: 'Vorhersage-Widgets',
  WIDGETS_IOS_HOME_FORECAST_DESCRIPTION: 'Eine Vorhersage für mehrere Tage, Wetterradar und Satellitenbild.',
  WIDGETS_IOS_HOME_RADAR_TITLE: 'Radar- und Satelliten-Widgets',
  WIDGETS_IOS_HOME_RADAR_DESCRIPTION:
    'Vom örtlichen Gewitter bis zum großen Hurrikan: Diese Widgets zeigen dir das Wetter in deiner weiteren Umgebung live.',
  WIDGETS_IOS_HOME_SETTINGS_DESCRIPTION:
    'Stelle den Ort, das Vorhersagemodell, die Genauigkeit und ein helles, dunkles oder automatisches Aussehen ein.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_1_TITLE: 'Entsperre dein iPhone',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_1_DESCRIPTION:
    'und gehe zu dem Home-Bildschirm, auf dem du das Widget haben möchtest.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_2_TITLE: 'Bring die Symbole zum Wackeln',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_2_DESCRIPTION:
    'Drücke lange auf eine freie Stelle oder eine App, bis die Symbole wackeln. Suche dann das Pluszeichen (+) in einer oberen Ecke.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_3_TITLE: 'Tippe auf das Pluszeichen (+)',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_3_DESCRIPTION:
    'Es öffnet die Widget-Galerie, in der du blättern oder suchen kannst.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_4_TITLE: 'Wähle das Widget',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_4_DESCRIPTION:
    'Blättere durch die Galerie oder suche oben danach, dann tippe auf das Widget.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_5_TITLE: 'Wähle die Größe des Widgets',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_5_DESCRIPTION:
    'Wische durch die Größen und tippe dann auf „Widget hinzufügen“.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_6_TITLE: 'Platziere das Widget',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_6_DESCRIPTION: 'Ziehe es an seinen Platz auf dem Home-Bildschirm.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_7_TITLE: 'Beende das Wackeln',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_7_DESCRIPTION:
    'Tippe oben rechts auf „Fertig“ oder drücke die Home-Taste, wenn dein iPhone eine hat.',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_8_TITLE: 'Passe das Widget an',
  WIDGETS_IOS_HOME_TUTORIAL_STEP_8_DESCRIPTION:
    'Tippe auf dem Home-Bildschirm auf das Widget, um weitere Einstellungen zu öffnen.',
  WIDGETS_IOS_LOCK_TITLE: 'Widgets für den Sperrbildschirm',
  WIDGETS_IOS_LOCK_SUBTITLE:
    'Lege das Kovra-Widget auf deinen Sperrbildschirm und geh auf jedes Wetter vorbereitet aus dem Haus!',
  WIDGETS_IOS_LOCK_FORECAST_TITLE: 'Vorhersage-Widgets',
  WIDGETS_IOS_LOCK_FORECAST_DESCRIPTION:
    'Ein Widget mit einer Vorhersage für 4 Tage, den Höchst- und Tiefstwerten jedes Tages und Wettersymbolen und ein kleines Widget mit der stündlichen Vorhersage von Temperatur und Wind.',
  WIDGETS_IOS_LOCK_SETTINGS_STEP_1_DESCRIPTION:
    'Widgets auf dem Sperrbildschirm lassen sich bearbeiten: Tippe auf das Widget, während „Anpassen“ eingeschaltet ist.',
  WIDGETS_IOS_LOCK_SETTINGS_STEP_2_DESCRIPTION:
    'Wähle den aktuellen oder einen eigenen Ort, das Vorhersagemodell, die Anzahl der Tage (bis zu 5) und den Hintergrund.',
  WIDGETS_IOS_LOCK_SETTINGS_STEP_3_DESCRIPTION:
    'Jedes Widget kann einen eigenen Hintergrund haben, damit es gut lesbar ist und zu deinem Hintergrundbild passt.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_1_TITLE: 'Öffne die Anpassung des Sperrbildschirms',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_1_DESCRIPTION:
    'Drücke lange auf den Sperrbildschirm, bis die Optionen erscheinen.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_2_TITLE: 'Tippe auf „Anpassen“',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_2_DESCRIPTION: 'Wähle unten auf dem Sperrbildschirm „Anpassen“.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_3_TITLE: 'Tippe auf den Bereich für Widgets',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_3_DESCRIPTION:
    'Beim Bearbeiten des Sperrbildschirms liegt er unter der Uhr.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_4_TITLE: 'Wähle das Widget',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_4_DESCRIPTION:
    'Blättere durch die Kovra-Widgets oder suche danach, dann tippe auf das Widget.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_5_TITLE: 'Speichere die Änderungen',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_5_DESCRIPTION: 'Tippe oben rechts auf „Fertig“.',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_6_TITLE: 'Sperre dein iPhone',
  WIDGETS_IOS_LOCK_TUTORIAL_STEP_6_DESCRIPTION: 'Sieh dir dann auf dem Sperrbildschirm dein neues Widget an.',
  WIDGETS_AN_HOME_BTN_ADD: 'Kovra-Widget hinzufügen',
  WIDGETS_AN_HOME_SETTINGS_DESCRIPTION:
    'Stelle den Ort ein, wähle, was das Widget zeigt, etwa Wetterdaten, und ändere sein Aussehen mit der Schriftgröße und der Transparenz des Hintergrunds.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_1_TITLE: 'Öffne die Auswahl der Widgets',
  WIDGETS_AN_HOME_TUTORIAL_STEP_1_DESCRIPTION:
    'Halte eine freie Stelle des Startbildschirms gedrückt, bis die Optionen erscheinen.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_2_TITLE: 'Tippe auf „Widgets“',
  WIDGETS_AN_HOME_TUTORIAL_STEP_2_DESCRIPTION: 'Die Schaltfläche „Widgets“ öffnet die Widget-Galerie.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_3_TITLE: 'Wähle das Widget',
  WIDGETS_AN_HOME_TUTORIAL_STEP_3_DESCRIPTION: 'In der Widget-Galerie kannst du blättern oder suchen.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_4_TITLE: 'Wähle das Widget',
  WIDGETS_AN_HOME_TUTORIAL_STEP_4_DESCRIPTION:
    'Blättere durch die Liste oder suche, dann tippe auf das Widget.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_5_TITLE: 'Platziere das Widget',
  WIDGETS_AN_HOME_TUTORIAL_STEP_5_DESCRIPTION:
    'Ziehe das Widget an seinen Platz und lass es los. Später kannst du es durch Drücken und Ziehen verschieben.',
  WIDGETS_AN_HOME_TUTORIAL_STEP_6_TITLE: 'Passe das Widget an (freiwillig)',
  WIDGETS_AN_HOME_TUTORIAL_STEP_6_DESCRIPTION:
    'Tippe auf das platzierte Widget, um weitere Einstellungen zu öffnen.',
} satisfies Record<keyof typeof english, string>;
