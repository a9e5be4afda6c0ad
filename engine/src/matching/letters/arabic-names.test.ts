import { expect, it } from 'vitest';
import { isInLatin } from './arabic-names.ts';
import { plainText } from './folding.ts';

it.each([
  ['محمد', 'Mohammed Muhamad Mouhamed', 'Mahmoud Ahmed'],
  ['محمود', 'Mahmoud Mahmood', 'Mohammed'],
  ['أحمد', 'Ahmed', 'Hamid'],
  ['حسن', 'Hassan', 'Hussein Hussain'],
  ['حسين', 'Hussein Houssain', 'Hassan'],
  ['سمير', 'Samir Sameer', 'Samira Samar'],
  ['سميرة', 'Samira Samirah', 'Samir'],
  ['سليم', 'Salim', 'Salem Salma'],
  ['خالد', 'Khaled Khalid', 'Khulud'],
  ['جمال', 'Jamal Gamal Djamel', 'Jamil Jameel'],
  ['أمين', 'Amin Amine', 'Amina'],
  ['ليلى', 'Leila Layla', 'Lilian'],
  ['عائشة', 'Aisha Ayesha Aicha', 'Asha'],
  ['وليد', 'Walid Oualid', 'Wadi'],
  ['عبدالله', 'Abdullah Abdalla', 'Abd'],
  ['عبدالرحمن', 'Abdulrahman Abderrahman', 'Abdullah'],
  ['نورالدين', 'Noureddine Nuruldin', 'Noura'],
  ['فاطمہ', 'Fatima', 'Fatim'],
  ['رابعة', 'Rabia', 'Rabab'],
  ['محـمد', 'Mohammed', 'Mahmoud'],
  ['مصطفى', 'Mustafa Mustapha', 'Mostaf'],
  ['يحيى', 'Yahya Yehia', 'Yusuf'],
])('reads %s as %s, and not as %s', (name, forms, others) => {
  const isForm = (latin: string) => isInLatin(plainText(name), plainText(latin));
  expect(forms.split(' ').filter((latin) => !isForm(latin))).toEqual([]);
  expect(others.split(' ').filter(isForm)).toEqual([]);
});
