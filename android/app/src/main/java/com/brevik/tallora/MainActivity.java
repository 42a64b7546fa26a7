package com.brevik.tallora;

import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {}
