/*
 * Mounts the kit component in the page's body, with the framework's styles loaded alongside.
 */
import '../../core/framework/styles/index.css';
import { mount } from 'svelte';
import Kit from './Kit.svelte';

mount(Kit, { target: document.body });
