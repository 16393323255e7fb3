import { utils } from '@kovraCore';

/** The picture as a data URL, or null when it can't be had. */
export async function fetchImageAsDataUrl(address: string): Promise<string | null> {
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error('Image download failed');
    const file = new File([await response.blob()], 'image.jpg');
    return await new Promise((resolve, reject) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result as string);
      reader.onerror = () => reject(reader.error);
      reader.readAsDataURL(file);
    });
  } catch (error) {
    utils.logError('Error:', `Failed to load the image ${address.split('?')[0]}`, error);
    return null;
  }
}
