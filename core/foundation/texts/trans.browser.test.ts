/*
 * Checks how a language is chosen, then the texts of a page started in German. The choice depends
 * on its arguments alone and is tested by table; the German tests share one `init`, one table of
 * texts and the document. Their first test must find the `favs` group not yet loaded, so nothing
 * before it may ask for that group.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { store } from '../settings/store';
import { countdown } from './format';
import * as trans from './trans';

/**
 * A proxy that looks into the table at each read, so this reference, taken before `init`, gives
 * German afterwards.
 */
const { t } = trans;

describe('trans', () => {
  test.each([
    ['pt-BR', '/', 'auto', 'pt'],
    ['zh-TW', '/', 'auto', 'zh-TW'],
    ['zh-HK', '/', 'auto', 'zh'],
    ['no', '/', 'auto', 'en'],
    ['EN-us', '/', 'auto', 'en'],
    ['fr', '/', 'de', 'de'],
    ['fr', '/', 'xx', 'fr'],
    ['fr', '/cs/50/14', 'auto', 'cs'],
    ['fr', '/50/14', 'auto', 'fr'],
  ])('of a browser in %s, the path %s and the setting %s it takes %s', (...args) => {
    const expected = args.pop();
    expect(trans.chooseLang(...(args as unknown as [string, string, string]))).toBe(expected);
  });

  describe('in German', () => {
    beforeAll(async () => {
      // `init` reads the setting once and translates the body at its end, so the setting and the
      // paragraph must be there before it.
      store.set('lang', 'de');
      document.body.insertAdjacentHTML('beforeend', '<p data-t="MENU_SETTINGS">Settings</p>');
      await trans.init();
    });

    test('has the texts of the core at once and those of a group when loaded', async () => {
      expect([document.documentElement.lang, store.get('usedLang')]).toEqual(['de', 'de']);
      // Every window has a closing cross, whatever groups it loads.
      expect([t.MENU_SETTINGS, t.CLOSE]).toEqual(['Einstellungen', 'schließen']);
      expect(document.querySelector('[data-t="MENU_SETTINGS"]')?.textContent).toBe('Einstellungen');
      expect(t.FAVS_RENAME).toBeUndefined();
      // The second call for `favs` comes while the first is under way and gets the same promise.
      await Promise.all([
        trans.loadLangFile('favs'),
        trans.loadLangFile('favs'),
        trans.loadLangFile('langs'),
      ]);
      expect(t.FAVS_RENAME).toBe('Umbenennen');
    });

    test('tells a countdown in German', () => {
      const ts = Date.now() + (6 * 3600 + 19 * 60 + 26) * 1000 + 500;
      expect(countdown(ts, { showSeconds: true })).toBe('6 Std. 19 Min. 26 Sek.');
    });

    test('leaves a noun its capital', () => {
      expect(trans.writeInline(t.AIR_QUALITY)).toBe('Luftqualität');
      expect(trans.writeLabel(t.ELEVATION)).toBe('Geländehöhe: ');
    });

    test('writes texts where the page asks for them', () => {
      const root = document.createElement('div');
      // The value 5 fills whatever placeholder the text has; the name `count` isn't compared.
      // Beside an `<i>`, only a text node at the named edge gives way.
      root.innerHTML = [
        '<b data-t="MORE_PRODUCTS|count:5"></b>',
        '<b data-t="NO_SUCH_KEY"></b>',
        '<b data-t="PROMO_PICKER"></b>',
        '<b data-beforeend="S_SAVE"><i></i>old</b>',
        '<b data-afterbegin="S_SAVE">old<i></i></b>',
        '<b data-tooltipsrc="S_SAVE"></b>',
        '<b data-labelsrc="S_SAVE"></b>',
      ].join('');
      trans.translateDocument(root);
      const [more, none, html, end, begin, tip, label] = [...root.children] as HTMLElement[];
      expect([more!.textContent, none!.textContent]).toEqual(['5 weitere', 'NO_SUCH_KEY']);
      // This text contains markup, so it goes in as HTML and leaves an element to find.
      expect(html!.querySelector('.dotted')?.textContent).toBe('Einstellungen');
      expect([end!.innerHTML, begin!.innerHTML]).toEqual(['<i></i>Speichern', 'Speichern<i></i>']);
      expect([tip!.dataset.tooltip, label!.ariaLabel]).toEqual(['Speichern', 'Speichern']);
    });
  });
});
